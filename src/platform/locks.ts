export const hasLocks = () => Boolean(navigator.locks)

const turns = new Map<string, Promise<unknown>>()

/**
 * Runs the work while no other runs under the same name, in any window of this page. Outside secure contexts the platform
 * has no locks: there it only waits for this window's own.
 */
export function underLock<T>(name: string, work: () => Promise<T>): Promise<T> {
  if (hasLocks()) return navigator.locks.request(name, work) as Promise<T>
  const turn = Promise.resolve(turns.get(name)).then(work)
  turns.set(
    name,
    turn.catch(() => {}),
  )
  return turn
}

/** Runs the work only when no other window runs any under the name; else answers null at once. */
export const underFreeLock = <T>(name: string, work: () => Promise<T>): Promise<T | null> =>
  hasLocks()
    ? (navigator.locks.request(name, { ifAvailable: true }, async lock => lock && work()) as Promise<T | null>)
    : underLock(name, work)

/** Whether this window is the first to do what bears the name. No other window is, for as long as given. */
export const claim = (name: string, ms: number): Promise<boolean> =>
  new Promise(resolve => {
    if (!hasLocks()) return resolve(true)
    navigator.locks.request(name, { ifAvailable: true }, lock => {
      resolve(lock !== null)
      return lock && new Promise(release => setTimeout(release, ms))
    })
  })
