// An open sheet owns one entry of the browser's history, marked with the sheet's key, so that Back closes the sheet.
// Whoever closes it in another way takes the entry back through here; else Back does nothing the next time.

export type HistoryWindow = Pick<Window, 'history' | 'addEventListener' | 'removeEventListener'>

const stepsBack = new WeakMap<History, Promise<void>>()

/** A step back takes effect later, from whatever entry is the present one then: until it has, nothing else may move. */
function afterStepBack(win: HistoryWindow, action: () => void): void {
  const underway = stepsBack.get(win.history)
  if (underway) void underway.then(() => afterStepBack(win, action))
  else action()
}

export const holdsSheetEntry = (key: string, win: HistoryWindow = window) => Boolean(win.history.state?.[key])

/** Goes back over the sheet's entry. False when the present entry is not the sheet's. */
export function takeSheetEntryBack(key: string, win: HistoryWindow = window): boolean {
  if (!holdsSheetEntry(key, win)) return false
  afterStepBack(win, () => {
    if (!holdsSheetEntry(key, win)) return
    const step = new Promise<void>(resolve => win.addEventListener('popstate', () => resolve(), { once: true }))
    stepsBack.set(
      win.history,
      step.then(() => void stepsBack.delete(win.history)),
    )
    win.history.back()
  })
  return true
}

/**
 * Adds the sheet's entry, once any other sheet's has gone, and then tells so. An entry that the sheet has left behind is
 * used again. Returns the function that calls off what still waits.
 */
export function addSheetEntry(key: string, onAdded: () => void, win: HistoryWindow = window): () => void {
  let isWanted = true
  afterStepBack(win, () => {
    if (!isWanted) return
    if (!holdsSheetEntry(key, win)) win.history.pushState({ ...win.history.state, [key]: true }, '')
    onAdded()
  })
  return () => {
    isWanted = false
  }
}
