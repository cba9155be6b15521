import { useEffect, useState, useSyncExternalStore } from 'react'
import { isNativeShell, phoneBridge } from '../../platform/bridges'

function watchDocument(onChange: () => void) {
  document.addEventListener('fullscreenchange', onChange)
  return () => document.removeEventListener('fullscreenchange', onChange)
}

/** The whole screen, where there is one to have. A phone's shell hides its bars for it. */
export function useFullScreen() {
  const [isImmersive, setImmersive] = useState(false)
  const ofDocument = useSyncExternalStore(watchDocument, () => document.fullscreenElement !== null)
  const isFull = isImmersive || ofDocument

  function setShellMode(on: boolean) {
    phoneBridge()?.setImmersiveMode?.(on)
    setImmersive(on)
  }
  /** Answers whether the screen has become full by it. Browsers refuse without a press. */
  async function enter(): Promise<boolean> {
    if (isFull) return false
    if (isNativeShell()) {
      setShellMode(true)
      return true
    }
    try {
      await document.documentElement.requestFullscreen()
      return true
    } catch {
      return false
    }
  }
  function leave() {
    if (isImmersive) setShellMode(false)
    else if (document.fullscreenElement) document.exitFullscreen().catch(() => {})
  }
  useEffect(
    () => () => {
      phoneBridge()?.setImmersiveMode?.(false)
      if (document.fullscreenElement) document.exitFullscreen().catch(() => {})
    },
    [],
  )
  return { isAvailable: isNativeShell() || document.fullscreenEnabled, isFull, enter, leave }
}
