/** One for each screen that wants it: the next may ask before the last has gone. */
const wishes = new Set<symbol>()

async function leaveUnlessWanted() {
  try {
    if (wishes.size === 0 && document.fullscreenElement) await document.exitFullscreen()
  } catch {
    // The user can still leave it.
  }
}

/** To be called in a press: browsers refuse it otherwise, and the page stays as it is. Returns the function that leaves. */
export function enterFullScreen(): () => void {
  const wish = Symbol()
  wishes.add(wish)
  const enter = async () => {
    try {
      await document.documentElement.requestFullscreen()
      // The full screen comes late, maybe after the end.
      await leaveUnlessWanted()
    } catch {
      // Nothing depends on it.
    }
  }
  enter()
  return () => {
    wishes.delete(wish)
    leaveUnlessWanted()
  }
}
