/** Each job answers how much it has found, so that none can win by finding nothing. */
export function offerJobs(jobs: Record<string, () => number>): void {
  /** Milliseconds for one run. A short job is repeated until the clock can tell. */
  function timeJob(name: string): number {
    const start = performance.now()
    let runs = 0
    for (; performance.now() - start < 150; runs++) if (!jobs[name]?.()) throw new Error(`${name} finds nothing`)
    return (performance.now() - start) / runs
  }
  Object.assign(window, { timeJob })
}
