import { type PhoneSchedulePlanner, usePhoneSchedule } from '../reminders'
import { useDesktopShellBridge } from './desktop/useDesktopShellBridge'
import { usePhoneSearch } from './widgets/usePhoneSearch'
import { useWidgetSnapshotPush } from './widgets/useWidgetSnapshotPush'

type CompanionInput = Parameters<typeof useDesktopShellBridge>[0] &
  Parameters<typeof useWidgetSnapshotPush>[0] &
  PhoneSchedulePlanner

/** Feeds the desktop shell's tray, the phones' widgets, search and reminders. A component, so that a plain browser never loads it. */
export function ShellCompanion({ planner }: { planner: CompanionInput }) {
  useDesktopShellBridge(planner)
  useWidgetSnapshotPush(planner)
  usePhoneSearch(planner)
  usePhoneSchedule(planner)
  return null
}
