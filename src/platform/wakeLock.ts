// Keeps the screen on while something on it is looked at for long. The browser takes the lock away from a hidden page.

let wishes = 0
let lock: WakeLockSentinel | null = null

async function ask() {
  if (wishes === 0 || lock || document.visibilityState !== 'visible') return
  try {
    const given = await navigator.wakeLock?.request('screen')
    if (!given) return
    // The lock may come after the wish has gone, or twice.
    if (wishes === 0 || lock) return await given.release()
    lock = given
    given.addEventListener('release', () => {
      if (lock === given) lock = null
    })
  } catch {
    // The screen may go dark: that is all.
  }
}

/** Returns the function that ends it. */
export function keepScreenOn(): () => void {
  if (wishes++ === 0) document.addEventListener('visibilitychange', ask)
  ask()
  return () => {
    if (--wishes > 0) return
    document.removeEventListener('visibilitychange', ask)
    lock?.release().catch(() => {})
    lock = null
  }
}
