// An open sheet owns one entry of the browser's history, marked with the sheet's key, so that Back closes the sheet.
// Whoever closes it in another way takes the entry back through here; else Back does nothing the next time.

export type HistoryWindow = Pick<Window, 'history' | 'addEventListener' | 'removeEventListener'>

interface Sheets {
  openKeys: Set<string>
  /** A step back takes effect later, from whatever entry is the present one then: until it has, nothing else may move. */
  isSteppingBack: boolean
  waiting: Set<() => void>
}

const sheetsByHistory = new WeakMap<History, Sheets>()

function sheetsOf(win: HistoryWindow): Sheets {
  const known = sheetsByHistory.get(win.history)
  if (known) return known
  const sheets: Sheets = { openKeys: new Set(), isSteppingBack: false, waiting: new Set() }
  sheetsByHistory.set(win.history, sheets)
  win.addEventListener('popstate', () => {
    sheets.isSteppingBack = false
    leaveClosedSheets(win)
  })
  return sheets
}

export const holdsSheetEntry = (key: string, win: HistoryWindow = window) => win.history.state?.[key] === true

/**
 * Goes back over the entries of sheets that are open no longer: closed ones, also from beneath another, and those that
 * were open when the page was loaded anew.
 */
export function leaveClosedSheets(win: HistoryWindow = window): void {
  const sheets = sheetsOf(win)
  if (sheets.isSteppingBack) return
  // An entry has the keys of all sheets beneath, and its own last.
  const owner = Object.keys(win.history.state ?? {}).findLast(key => holdsSheetEntry(key, win))
  if (owner && !sheets.openKeys.has(owner)) {
    sheets.isSteppingBack = true
    win.history.back()
    return
  }
  for (const add of sheets.waiting) {
    sheets.waiting.delete(add)
    add()
  }
}

/**
 * Goes back over the sheet's entry, as soon as none lies above it. False when it doesn't go back now: the sheet has no
 * entry, or something within the sheet has one of its own.
 */
export function takeSheetEntryBack(key: string, win: HistoryWindow = window): boolean {
  const hasEntry = holdsSheetEntry(key, win)
  const sheets = sheetsOf(win)
  sheets.openKeys.delete(key)
  leaveClosedSheets(win)
  return hasEntry && sheets.isSteppingBack
}

/** Runs the action when no step back is under way any more: one that takes effect later calls off a reload. */
export function afterStepsBack(action: () => void, win: HistoryWindow = window): void {
  sheetsOf(win).waiting.add(action)
  leaveClosedSheets(win)
}

/**
 * Adds the sheet's entry, once any closed sheet's has gone, and then tells so. An entry that the sheet has left behind is
 * used again. Returns the function that calls off what still waits.
 */
export function addSheetEntry(key: string, onAdded: () => void, win: HistoryWindow = window): () => void {
  const { openKeys, waiting } = sheetsOf(win)
  const add = () => {
    openKeys.add(key)
    if (!holdsSheetEntry(key, win)) win.history.pushState({ ...win.history.state, [key]: true }, '')
    onAdded()
  }
  waiting.add(add)
  leaveClosedSheets(win)
  return () => waiting.delete(add)
}
