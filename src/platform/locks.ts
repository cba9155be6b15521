/**
 * Runs the work while no other window of this page runs any under the same name. Outside secure contexts the platform
 * has no locks: there the work just runs.
 */
export const underLock = (name: string, work: () => Promise<void>): Promise<void> =>
  'locks' in navigator ? navigator.locks.request(name, work) : work()
