const tickMs = 250

/** A hidden page's own timers are late by up to a minute, a worker's are not. */
function tickInWorker(tick: () => void): () => void {
  try {
    const address = URL.createObjectURL(new Blob([`setInterval(() => postMessage(0), ${tickMs})`]))
    const worker = new Worker(address)
    worker.onmessage = tick
    return () => {
      worker.terminate()
      URL.revokeObjectURL(address)
    }
  } catch {
    return () => {}
  }
}

/** Calls several times a second, so that no second is skipped; also while the page is hidden. Returns the function that ends it. */
export function startSteadyTicks(tick: () => void): () => void {
  const timer = setInterval(tick, tickMs)
  const endWorker = tickInWorker(tick)
  return () => {
    clearInterval(timer)
    endWorker()
  }
}
