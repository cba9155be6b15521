import { phoneBridge } from '../../platform/bridges'
import { enterFullScreen } from '../../platform/fullScreen'
import { keepScreenOn } from '../../platform/wakeLock'

function tellPhone(operation: 'enterFocusMode' | 'exitFocusMode') {
  try {
    phoneBridge()?.[operation]?.()
  } catch {
    // The phone only disturbs a little more.
  }
}

/** The whole screen, which stays on, and a phone that keeps quiet. Returns the function that ends it. */
export function goUndisturbed(): () => void {
  const ends = [enterFullScreen(), keepScreenOn()]
  tellPhone('enterFocusMode')
  return () => {
    for (const end of ends) end()
    tellPhone('exitFocusMode')
  }
}
