/*
 * Builds the list from which the settings dialog and the phone settings draw their entries. The
 * page components are made once at load time, and each entry ties one of them to a title, an icon
 * and the places where it appears. Status dots come in two ways: a plain function that is handed
 * the contexts and returns a colour or null, or a component where a hook is needed to follow a
 * changing value. A condition, where an entry has one, decides whether it is offered at all. The
 * order of the array is the order on screen.
 */
import {
  Archive,
  Bell,
  BookMarked,
  Bot,
  CalendarSync,
  Cloud,
  Flame,
  Frame,
  ListChecks,
  ListTodo,
  Monitor,
  Plug,
  Sparkles,
  Users,
  Waypoints,
} from 'lucide-react'
import { backupMark } from '../../backup/backupMark'
import { calendarSyncMark } from '../../calendars'
import { useSyncContext, useWatched } from '../../core'
import { fetchedScreen } from '../../core/fetchedScreen'
import { presentUsers } from '../../household'
import { useAutomationIntents } from '../../intents/requests/automation'
import { IntegrationsMark } from '../../mcp'
import { isAndroidShell, isNativeShell } from '../../platform/bridges'
import { localBridge } from '../../platform/localBridge'
import { SettingsMarkDot } from '../../settings/SettingsMarkDot'
import type { SettingsPage } from '../../settings/settingsPage'
import { cloudSyncMark } from '../../sync'

/**
 * The import sits inside a function, so the module is requested when that function is called and
 * not when this list loads. The second argument must match the name of the export. The wrappers
 * are made at module level because a component created during a render would be a new type each
 * time, and React would drop its state.
 */
const FramesPage = fetchedScreen(() => import('../../routines/frames/FramesPage'), 'FramesPage')
const RoutinesPage = fetchedScreen(() => import('../../routines/day/RoutinesPage'), 'RoutinesPage')
const HabitsPage = fetchedScreen(() => import('../../routines/habits/HabitsPage'), 'HabitsPage')
const CloudSyncPage = fetchedScreen(() => import('../../syncServer/settings/CloudSyncPage'), 'CloudSyncPage')
const CalendarsPage = fetchedScreen(() => import('../../calendars/settings/CalendarsPage'), 'CalendarsPage')
const PeoplePage = fetchedScreen(() => import('../../household/PeoplePage'), 'PeoplePage')
const IntentsPage = fetchedScreen(() => import('../../intents/settings/IntentsPage'), 'IntentsPage')
const AutomationIntents = fetchedScreen(() => import('../../intents/settings/AutomationIntents'), 'AutomationIntents')
const PhoneBackupsPage = fetchedScreen(() => import('../../backup/PhoneBackupsPage'), 'PhoneBackupsPage')
const AiPage = fetchedScreen(() => import('../../ai/settings/AiPage'), 'AiPage')
const ObsidianPage = fetchedScreen(() => import('../../obsidian/settings/ObsidianPage'), 'ObsidianPage')
const TrmnlPage = fetchedScreen(() => import('../../trmnl/TrmnlPage'), 'TrmnlPage')
const TodoistPage = fetchedScreen(() => import('../../todoist/settings/TodoistPage'), 'TodoistPage')
const LocalIntegrationsPage = fetchedScreen(
  () => import('../../mcp/settings/LocalIntegrationsPage'),
  'LocalIntegrationsPage',
)
const ReminderForm = fetchedScreen(() => import('../../reminders/ReminderForm'), 'ReminderForm')

/**
 * A component rather than a mark function, because it calls a hook: the dot then follows the
 * switch while the section is open. With the switch off it yields false, which React renders as
 * nothing.
 */
const AutomationMark = () => useAutomationIntents() && <SettingsMarkDot color="green" />

/** Blue during a pass. */
function VaultMark() {
  const { obsidianConfig, obsidianSyncStatus, obsidianVaultAccess, obsidianSyncError } = useSyncContext()
  // The status has to be watched to redraw when a pass begins or ends. The hook stands before the
  // early return below, since React needs the same hooks in the same order on each render.
  const isBusy = useWatched(obsidianSyncStatus) === 'syncing'
  if (!obsidianConfig?.enabled) return null
  // A running pass outranks a problem: while syncing with lost access the dot is blue, and it
  // turns red once the pass is over if the access is still lost or an error remains. Green needs
  // neither.
  const color = isBusy ? 'blue' : obsidianVaultAccess === 'lost' || obsidianSyncError ? 'red' : 'green'
  return <SettingsMarkDot color={color} isBusy={isBusy} />
}

/** What features add to the settings, in the order in which it stands there. */
export const settingsPages: SettingsPage[] = [
  {
    title: 'settings.frames',
    Icon: Frame,
    phone: { view: 'frames', tile: () => ({ label: 'settings.frames' }) },
    Page: FramesPage,
  },
  {
    title: 'settings.routines',
    Icon: ListChecks,
    phone: {
      view: 'routines',
      // The tile takes its state and its label from the same flag, so the two can't disagree.
      tile: ({ feature: { routinesEnabled: isOn } }) => ({
        isOn,
        label: isOn ? 'settings.routinesOn' : 'settings.routinesOff',
      }),
    },
    Page: RoutinesPage,
  },
  {
    title: 'settings.habitTracking',
    Icon: Flame,
    phone: {
      view: 'habits',
      tile: ({ feature: { habitsEnabled: isOn } }) => ({
        isOn,
        label: isOn ? 'settings.habitsOn' : 'settings.habitsOff',
      }),
    },
    Page: HabitsPage,
  },
  {
    title: 'settings.cloudSync',
    Icon: Cloud,
    // A mark function runs outside any component of its own, so it has to work from the contexts
    // it is handed and call no hooks.
    mark: ({ sync }) => cloudSyncMark(sync),
    section: 'cloudSync',
    phone: { view: 'cloudsync', group: 'sync' },
    Page: CloudSyncPage,
  },
  {
    title: 'settings.calendarSync',
    Icon: CalendarSync,
    // The mark of the calendar sync comes first, whatever its colour. Only when that is null or
    // undefined does an active calendar source give a plain green dot.
    mark: ({ sync }) => calendarSyncMark(sync) ?? (sync.calendarSourceActive ? { color: 'green' } : null),
    section: 'calSync',
    Page: CalendarsPage,
  },
  {
    title: 'settings.multiUser',
    Icon: Users,
    // The switch alone is not enough: with multi-user on but nobody left after presentUsers, there
    // is no dot.
    mark: ({ feature: { multiUserEnabled, users } }) =>
      multiUserEnabled && presentUsers(users).length > 0 ? { color: 'green' } : null,
    section: 'multiUser',
    phone: { view: 'multiUser', group: 'sync' },
    Page: PeoplePage,
  },
  {
    title: 'settings.aiFeatures',
    Icon: Sparkles,
    // Suppression takes the whole entry away, while the enabled flag used below only changes the
    // dot and the tile.
    when: ({ feature }) => !feature.aiSuppressed,
    mark: ({ feature }) => (feature.aiConfig.enabled ? { color: 'purple' } : null),
    section: 'ai',
    phone: {
      view: 'ai',
      tile: ({ feature: { aiConfig } }) => ({
        isOn: aiConfig.enabled,
        label: aiConfig.enabled ? 'settings.aiOn' : 'settings.aiOff',
      }),
    },
    Page: AiPage,
  },
  {
    title: 'settings.obsidianIntegration',
    Icon: BookMarked,
    Mark: VaultMark,
    section: 'obsidian',
    // At a desk the entry is offered in a browser too; on a mobile device it needs a native shell.
    when: ({ app }) => !app.isMobile || isNativeShell(),
    phone: { view: 'obsidian', group: 'sync' },
    Page: ObsidianPage,
  },
  {
    title: 'settings.trmnlDashboard',
    Icon: Monitor,
    mark: ({ sync }) => (sync.trmnlConfig.enabled ? { color: 'green' } : null),
    section: 'trmnl',
    Page: TrmnlPage,
  },
  {
    title: 'todoist.title',
    Icon: ListTodo,
    mark: ({ sync }) => (sync.todoist.now().connected ? { color: 'green', label: 'todoist.connected' } : null),
    section: 'todoist',
    phone: { view: 'todoist', group: 'sync' },
    Page: TodoistPage,
  },
  {
    title: 'settings.localIntegrations',
    Icon: Plug,
    // Without a local bridge the optional chain gives undefined, which counts as no.
    when: () => localBridge()?.localIntegrations,
    Mark: IntegrationsMark,
    section: 'localIntegrations',
    phone: { view: 'localIntegrations', group: 'sync' },
    Page: LocalIntegrationsPage,
  },
  {
    title: 'settings.zelvoIntegrations',
    Icon: Waypoints,
    mark: ({ sync }) => (sync.isSharingIntents ? { color: 'green' } : null),
    section: 'intent',
    phone: { view: 'intent', group: 'sync' },
    Page: IntentsPage,
  },
  // On a phone, this switch stands on the page above: "ZELVO Integrations".
  {
    title: 'settings.automationIntents',
    Icon: Bot,
    when: isAndroidShell,
    Mark: AutomationMark,
    section: 'automationIntents',
    Page: AutomationIntents,
  },
  { title: 'settings.notifications', Icon: Bell, phone: { view: 'notifications', group: 'more' }, Page: ReminderForm },
  {
    title: 'settings.backups',
    Icon: Archive,
    mark: ({ sync }) => backupMark(sync),
    phone: { view: 'backups', group: 'more' },
    Page: PhoneBackupsPage,
  },
]
