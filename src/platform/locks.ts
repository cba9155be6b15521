/**
 * Runs the work while no other window of this page runs any under the same name. Outside secure contexts the platform
 * has no locks: there the work just runs.
 */
export const underLock = (name: string, work: () => Promise<void>): Promise<void> =>
  'locks' in navigator ? navigator.locks.request(name, work) : work()

/** Whether this window is the first to do what bears the name. No other window is, for as long as given. */
export const claim = (name: string, ms: number): Promise<boolean> =>
  new Promise(resolve => {
    if (!('locks' in navigator)) return resolve(true)
    navigator.locks.request(name, { ifAvailable: true }, lock => {
      resolve(lock !== null)
      return lock && new Promise(release => setTimeout(release, ms))
    })
  })
