// Runs in every measured page before its own scripts. It sets marks, which the browser's trace then holds beside the
// work of the page's thread.

const mark = (name: string) => performance.mark(`bench ${name}`)

const nextFrame = () => new Promise(requestAnimationFrame)
const painted = () => nextFrame().then(() => new Promise(resolve => setTimeout(resolve)))

let isTouched = false
addEventListener('touchstart', () => (isTouched = true), { capture: true, passive: true })
// Under a finger the browser never calls itself idle.
const idle = () => new Promise(resolve => requestIdleCallback(resolve, { timeout: isTouched ? 30 : 5000 }))

// Where frames are measured, they keep coming from the input until the step has settled, as under an animation: work that
// lets the browser draw in between does not count as one long frame. Elsewhere they would count as the page's own work.
let areFramesMeasured = false
let nextAsked = 0
function keepFramesComing() {
  cancelAnimationFrame(nextAsked)
  nextAsked = requestAnimationFrame(keepFramesComing)
}
function markInput() {
  mark('input')
  if (areFramesMeasured) keepFramesComing()
}
for (const type of ['keydown', 'mousedown', 'mouseup', 'dragenter', 'dragover', 'drop', 'touchmove', 'wheel']) {
  addEventListener(type, markInput, { capture: true, passive: true })
}
// What is pulled follows these.
addEventListener('pointermove', ({ buttons }) => buttons && markInput(), { capture: true, passive: true })

const setItem = Storage.prototype.setItem
Storage.prototype.setItem = function (key, text) {
  mark('write')
  setItem.call(this, key, text)
  mark('written')
}

// The clock starts at the same moment in every run, and ticks only when it is told to.

interface Ticker {
  ms: number
  run(): void
}
/** Those of a running timer, of the resting dial, of the notes vault and of the fetched calendars. */
const tickerMs = [250, 60_000, 300_000, 900_000]
/** By their handles, which no other interval has. */
const tickers = new Map<unknown, Ticker>()
let lastHandle = 0
/** The planner's own sets itself anew at each tick. */
const clockMs = 15_000
const RealDate = Date
let shift = RealDate.parse('2026-03-11T09:30:00+01:00') - RealDate.now()
globalThis.Date = class extends RealDate {
  constructor(...parts: unknown[]) {
    super(...((parts.length ? parts : [Date.now()]) as [number]))
  }
  static now = () => RealDate.now() + shift
} as DateConstructor

const realInterval = window.setInterval
window.setInterval = ((run: () => void, ms: number) => {
  if (!tickerMs.includes(ms)) return realInterval(run, ms)
  tickers.set(--lastHandle, { ms, run })
  return lastHandle
}) as typeof window.setInterval
const endInterval = window.clearInterval
window.clearInterval = handle => {
  if (!tickers.delete(handle)) endInterval(handle)
}
const realTimeout = window.setTimeout
window.setTimeout = ((run: () => void, ms?: number, ...rest: unknown[]) => {
  if (ms !== clockMs) return realTimeout(run, ms, ...rest)
  tickers.set('clock', { ms: clockMs, run })
  return 0
}) as typeof window.setTimeout

// React tells its developer tools of everything that it has drawn.

interface Fiber {
  flags: number
  child: Fiber | null
  sibling: Fiber | null
  alternate: Fiber | null
}
const performedWork = 1
let isCounting = false

function countDrawn(fiber: Fiber): number {
  let count = fiber.flags & performedWork
  if (fiber.child === fiber.alternate?.child) return count
  for (let child = fiber.child; child; child = child.sibling) count += countDrawn(child)
  return count
}

const probe = {
  begin(step: string) {
    mark(`begin ${step}`)
    // Else the page's list of them would count as its memory.
    performance.clearMarks()
  },
  /** Waits for what follows a step: effects, observers, drawing that was put off, further frames. */
  async settle() {
    await nextFrame()
    await idle()
    cancelAnimationFrame(nextAsked)
    await painted()
    mark('settled')
  },
  tick(ms = clockMs, passedMs = ms) {
    const due = () => [...tickers.values()].filter(ticker => ticker.ms === ms)
    if (due().length === 0) throw new Error('The page has no such clock')
    setTimeout(() => {
      markInput()
      shift += passedMs
      for (const { run } of due()) run()
    })
  },
  measureFrames() {
    areFramesMeasured = true
  },
  /** Counting takes time: it comes after the timed rounds. */
  countComponents() {
    isCounting = true
  },
  /** Resolves when the text is on the screen. */
  shown: (text: string) =>
    new Promise<void>((resolve, reject) => {
      setTimeout(() => reject(new Error(`The page does not show "${text}"`)), 60_000)
      const observer = new MutationObserver(() => {
        if (!document.body?.textContent.includes(text)) return
        observer.disconnect()
        painted().then(() => resolve())
      })
      observer.observe(document, { childList: true, subtree: true })
    }),
  markInput: () => mark('input'),
  /** What is painted until the next "stir" comes from nowhere. */
  rest() {
    performance.clearMarks()
    mark('rest')
  },
  stir: () => mark('stir'),
}

Object.assign(window, {
  probe,
  __REACT_DEVTOOLS_GLOBAL_HOOK__: {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_: number, root: { current: Fiber }) => isCounting && mark(`drawn ${countDrawn(root.current)}`),
  },
})
// Keeping the page's files on the device would run beside what is measured.
Reflect.deleteProperty(Navigator.prototype, 'serviceWorker')
