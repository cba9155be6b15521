import { useDesktopShellBridge } from './companion/useDesktopShellBridge'
import { useWidgetSnapshotPush } from './widgets/useWidgetSnapshotPush'

type CompanionInput = Parameters<typeof useDesktopShellBridge>[0] & Parameters<typeof useWidgetSnapshotPush>[0]

/** Feeds the desktop shell's tray and the phones' widgets. A component, so that a plain browser never loads it. */
export function ShellCompanion({ planner }: { planner: CompanionInput }) {
  useDesktopShellBridge(planner)
  useWidgetSnapshotPush(planner)
  return null
}
