import { Bell, Frame } from 'lucide-react'
import { later } from '../../core/later'
import type { SettingsPage } from '../../settings/settingsPage'

const FramesPage = later(() => import('../../routines/frames/FramesPage'), 'FramesPage')
const ReminderForm = later(() => import('../../reminders/ReminderForm'), 'ReminderForm')

/** What features add to the settings, in the order in which it stands there. */
export const settingsPages: SettingsPage[] = [
  {
    title: 'settings.frames',
    Icon: Frame,
    phone: { view: 'frames', tile: () => ({ label: 'settings.frames' }) },
    Page: FramesPage,
  },
  { title: 'settings.notifications', Icon: Bell, phone: { view: 'notifications', group: 'more' }, Page: ReminderForm },
]
