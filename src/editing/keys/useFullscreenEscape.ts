import { useEffect } from 'react'
import { isTextTarget } from '../../lib/textTarget'
import { desktopBridge } from '../../platform/bridges'

/** In the desktop shell, Escape leaves full screen once there is nothing left to close. */
export function useFullscreenEscape() {
  useEffect(() => {
    const shell = desktopBridge()
    if (!shell?.isDesktopShell || !shell.exitFullscreen) return
    const leave = (event: KeyboardEvent) => {
      // A key held down has just closed a dialog.
      if (event.key !== 'Escape' || event.defaultPrevented || event.repeat || isTextTarget(event.target)) return
      shell.exitFullscreen?.()
    }
    window.addEventListener('keydown', leave)
    return () => window.removeEventListener('keydown', leave)
  }, [])
}
