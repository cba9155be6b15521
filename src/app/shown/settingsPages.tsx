import { Archive, Bell, CalendarSync, Cloud, Flame, Frame, ListChecks, Users } from 'lucide-react'
import { backupMark } from '../../backup/backupMark'
import { later } from '../../core/later'
import { presentUsers } from '../../household'
import type { SettingsPage } from '../../settings/settingsPage'
import { cloudSyncMark } from '../../sync'

const FramesPage = later(() => import('../../routines/frames/FramesPage'), 'FramesPage')
const RoutinesPage = later(() => import('../../routines/day/RoutinesPage'), 'RoutinesPage')
const HabitsPage = later(() => import('../../routines/habits/HabitsPage'), 'HabitsPage')
const CloudSyncPage = later(() => import('../../sync/settings/CloudSyncPage'), 'CloudSyncPage')
const CalendarsPage = later(() => import('../../calendars/settings/CalendarsPage'), 'CalendarsPage')
const PeoplePage = later(() => import('../../household/PeoplePage'), 'PeoplePage')
const PhoneBackupsPage = later(() => import('../../backup/PhoneBackupsPage'), 'PhoneBackupsPage')
const ReminderForm = later(() => import('../../reminders/ReminderForm'), 'ReminderForm')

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
    mark: ({ sync }) => cloudSyncMark(sync),
    section: 'cloudSync',
    phone: { view: 'cloudsync', group: 'sync' },
    Page: CloudSyncPage,
  },
  {
    title: 'settings.calendarSync',
    Icon: CalendarSync,
    mark: ({ sync }) => (sync.calendarSourceActive ? { color: 'green' } : null),
    section: 'calSync',
    Page: CalendarsPage,
  },
  {
    title: 'settings.multiUser',
    Icon: Users,
    mark: ({ feature: { multiUserEnabled, users } }) =>
      multiUserEnabled && presentUsers(users).length > 0 ? { color: 'green' } : null,
    section: 'multiUser',
    phone: { view: 'multiUser', group: 'sync' },
    Page: PeoplePage,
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
