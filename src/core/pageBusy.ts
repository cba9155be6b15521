import { isTextTarget } from '../lib/textTarget'
import { closerOfPanels } from '../ui/escapeStack'

// What replaces the page under the user's hands (the reload at midnight, a remount on pulled data) waits until nothing
// would be lost by it. What the user has just asked for never waits.

/** By each check, whether its words come back wherever the user goes on. */
const busyChecks = new Map<() => boolean, boolean>()
const idleCheckMs = 500
const settledMs = 5000

export const isPageBusy = () => isTextTarget(document.activeElement) || [...busyChecks.keys()].some(isBusy => isBusy())

/**
 * For work that no focused field shows: an editor with changes, a drag, a recording. `isKept`: only the page itself must stay,
 * and a dialog may close over it. Returns the function that ends it.
 */
export function reportBusy(isBusy: () => boolean, isKept = false): () => void {
  busyChecks.set(isBusy, isKept)
  return () => {
    busyChecks.delete(isBusy)
  }
}

const holds = new Set<{ isUsed: boolean }>()

/**
 * For what would end with the page, though nobody touches it, such as a running timer: what others have changed may join it,
 * only the page has to stay. `isUsed`: somebody is at it.
 */
export function holdReload(isUsed = true): () => void {
  const hold = { isUsed }
  holds.add(hold)
  return () => void holds.delete(hold)
}

export const isPageUsed = () => [...holds].some(({ isUsed }) => isUsed) || isPageBusy()

export const isReloadHeld = () => holds.size > 0 || isPageBusy()

/**
 * Runs the action once the page has been idle for a while: between two fields, or between pressing a button and its
 * click, nothing has the focus. Returns the function that calls it off.
 */
export function whenIdle(action: () => void, isHeld = isPageBusy): () => void {
  let idleMs = 0
  // Whoever presses one button after the other types nothing, and yet is using the page.
  const presses = ['pointerdown', 'keydown'] as const
  const beginAgain = () => {
    idleMs = 0
  }
  const timer = setInterval(() => {
    idleMs = isHeld() ? 0 : idleMs + idleCheckMs
    if (idleMs < settledMs) return
    stop()
    action()
  }, idleCheckMs)
  for (const press of presses) window.addEventListener(press, beginAgain, true)
  function stop() {
    clearInterval(timer)
    for (const press of presses) window.removeEventListener(press, beginAgain, true)
  }
  return stop
}

/** For what is to be seen on the page: closes what lies over it, unless words would be lost by that. */
export function uncoverPage(): void {
  const closePanels = closerOfPanels()
  // The search closes by the same press, and a dialog that opens by it stays.
  setTimeout(() => [...busyChecks].some(([isBusy, isKept]) => !isKept && isBusy()) || closePanels())
}
