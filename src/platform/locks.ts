export const hasLocks = () => 'locks' in navigator

/**
 * Runs the work while no other window of this page runs any under the same name. Outside secure contexts the platform
 * has no locks: there the work just runs.
 */
export const underLock = <T>(name: string, work: () => Promise<T>): Promise<T> =>
  hasLocks() ? (navigator.locks.request(name, work) as Promise<T>) : work()

/** Whether this window is the first to do what bears the name. No other window is, for as long as given. */
export const claim = (name: string, ms: number): Promise<boolean> =>
  new Promise(resolve => {
    if (!hasLocks()) return resolve(true)
    navigator.locks.request(name, { ifAvailable: true }, lock => {
      resolve(lock !== null)
      return lock && new Promise(release => setTimeout(release, ms))
    })
  })
