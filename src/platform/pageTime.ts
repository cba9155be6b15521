/** Returns the function that calls the action off. */
export function runAfter(action: () => void, ms: number): () => void {
  const timer = setTimeout(action, ms)
  return () => clearTimeout(timer)
}

/** Lets the page answer keys, and goes on at once. Not a timer: that would wait for up to a minute in a hidden tab. */
export const pause = (): Promise<void> =>
  new Promise(resolve => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => resolve(port1.close())
    port2.postMessage(null)
  })

/** When the page has drawn what stands now. */
export const nextFrame = () =>
  new Promise<void>(resolve => {
    requestAnimationFrame(() => pause().then(resolve))
    // A page that is hidden meanwhile draws no more.
    setTimeout(resolve, 200)
  })

const pieceMs = 5
let lastBreath = 0

/** For work in many pieces: lets the page draw as often as that keeps its frames short. */
export async function breathe(): Promise<void> {
  // A thread has nothing to draw.
  if (typeof document === 'undefined' || performance.now() - lastBreath < pieceMs) return
  await (document.hidden ? pause() : nextFrame())
  lastBreath = performance.now()
}
