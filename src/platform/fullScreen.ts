async function leave() {
  try {
    if (document.fullscreenElement) await document.exitFullscreen()
  } catch {
    // The user can still leave it.
  }
}

/** To be called in a press: browsers refuse it otherwise, and the page stays as it is. Returns the function that leaves. */
export function enterFullScreen(): () => void {
  let isWanted = true
  const enter = async () => {
    try {
      await document.documentElement.requestFullscreen()
      // It comes late, maybe after the end.
      if (!isWanted) await leave()
    } catch {
      // Nothing depends on it.
    }
  }
  enter()
  return () => {
    isWanted = false
    leave()
  }
}
