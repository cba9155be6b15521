/** Less than a frame, also on a slow device. */
const sliceMs = 8

/**
 * Runs long work between the frames, which stay free for the user. What fits into the first slice is done at once.
 * Returns the function that drops the rest.
 */
export function runInSlices<Result>(work: Generator<void, Result>, onDone: (result: Result) => void): () => void {
  let timer: ReturnType<typeof setTimeout>
  function next() {
    const end = performance.now() + sliceMs
    let step = work.next()
    while (!step.done && performance.now() < end) step = work.next()
    if (step.done) onDone(step.value)
    else timer = setTimeout(next)
  }
  next()
  return () => clearTimeout(timer)
}
