import { useDesktopShellBridge } from './companion/useDesktopShellBridge'
import { useInboxAutoArchive } from './inbox/useInboxAutoArchive'
import { useWidgetSnapshotPush } from './widgets/useWidgetSnapshotPush'

type ShellsInput = Parameters<typeof useDesktopShellBridge>[0] &
  Parameters<typeof useInboxAutoArchive>[0] &
  Parameters<typeof useWidgetSnapshotPush>[0]

/** What goes on beside the screens: the desktop shell's tray, the phones' widgets, the tidying of the inbox. */
export function useShells(planner: ShellsInput): void {
  useInboxAutoArchive(planner)
  useDesktopShellBridge(planner)
  useWidgetSnapshotPush(planner)
}
