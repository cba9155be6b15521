import { useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { isNativeShell, phoneBridge } from '../../platform/bridges'
import { enterFullScreen } from '../../platform/fullScreen'

function watchDocument(onChange: () => void) {
  document.addEventListener('fullscreenchange', onChange)
  return () => document.removeEventListener('fullscreenchange', onChange)
}

function hideBars() {
  phoneBridge()?.setImmersiveMode?.(true)
  return () => phoneBridge()?.setImmersiveMode?.(false)
}

const nothing = () => {}

/** The whole screen, where there is one to have. A phone's shell hides its bars for it. */
export function useFullScreen() {
  const [isWanted, setWanted] = useState(false)
  const ofDocument = useSyncExternalStore(watchDocument, () => document.fullscreenElement !== null)
  const isFull = isWanted && (ofDocument || isNativeShell())
  const end = useRef<() => void>(nothing)

  function leave() {
    end.current()
    end.current = nothing
    setWanted(false)
  }
  function enter() {
    // The browser may have left it by itself.
    leave()
    end.current = isNativeShell() ? hideBars() : enterFullScreen()
    setWanted(true)
  }
  useEffect(() => () => end.current(), [])
  return {
    isAvailable: isNativeShell() || document.fullscreenEnabled,
    isFull,
    enter,
    leave,
    toggle: isFull ? leave : enter,
  }
}
