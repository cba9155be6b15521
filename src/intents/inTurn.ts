/** Runs the work alone. Whoever asks while it runs gets another run, since the first may have missed what is new. */
export function inTurn(work: () => Promise<void>): () => Promise<void> {
  let last = Promise.resolve()
  let waiting: Promise<void> | null = null
  return () => {
    waiting ??= last.then(() => {
      waiting = null
      return work()
    })
    last = waiting.catch(() => {})
    return waiting
  }
}
