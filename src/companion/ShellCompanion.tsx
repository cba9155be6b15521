import { type PhoneSchedulePlanner, usePhoneSchedule } from '../reminders'
import { useDesktopShellBridge } from './desktop/useDesktopShellBridge'
import { useWidgetSnapshotPush } from './widgets/useWidgetSnapshotPush'

type CompanionInput = Parameters<typeof useDesktopShellBridge>[0] &
  Parameters<typeof useWidgetSnapshotPush>[0] &
  PhoneSchedulePlanner

/** Feeds the desktop shell's tray, the phones' widgets and their reminders. A component, so that a plain browser never loads it. */
export function ShellCompanion({ planner }: { planner: CompanionInput }) {
  useDesktopShellBridge(planner)
  useWidgetSnapshotPush(planner)
  usePhoneSchedule(planner)
  return null
}
