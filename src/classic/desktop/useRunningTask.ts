import { useAppContext } from '../../core'
import { desktopBridge, isDesktopShell } from '../../platform/bridges'

/** The macOS shell has no title bar of its own: the page draws one. */
export const hasTitleBar = () => isDesktopShell() && desktopBridge()?.platform === 'darwin'

/** The task that the title bar shows. */
export function useRunningTask() {
  const { runningTask } = useAppContext()
  return hasTitleBar() ? runningTask : undefined
}
