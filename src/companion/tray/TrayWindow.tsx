/*
 * Lays out the tray window and decides what fills it. Quick add, a notice of failure and the
 * reminders stand at the top; below comes either the focus card or the current task with one
 * panel. `Classic` gets two sets of commands: `actions` come from `trayActions` and change the
 * tray's own copy, while `places` only ask the main window to go somewhere.
 */
import { type ComponentType, useState } from 'react'
import type { VoiceInputProps, VoiceOpening } from '../../ai'
import type { PlacedItem } from '../../classic'
import { Classic, DayPanel } from '../../classic'
import { useAppContext, useCommands, useFeatureContext } from '../../core'
import { locateTask } from '../../tasks'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { openMainAt } from '../desktop/trayNavigation'
import { TrayCurrentTask } from './TrayCurrentTask'
import { TrayFocusCard, useTrayFocus } from './TrayFocusCard'
import { TrayQuickAdd } from './TrayQuickAdd'
import { TrayReminderList } from './TrayReminderList'
import { TraySearch } from './TraySearch'
import { TrayVoice } from './TrayVoice'
import { trayActions } from './trayActions'
import { useTrayWatchdog } from './trayWatchdog'

/** The small window of the desktop shell: a thought jotted down, the day at a glance, and ways into the main window. */
export function TrayWindow({ VoiceInput }: { VoiceInput: ComponentType<VoiceInputProps> }) {
  const { t } = useTranslation()
  const hasFailed = useTrayWatchdog()
  // One state for the panel, so search and voice can't both be open: null shows the day, 'search'
  // the search, and an object is the opening handed to the voice input.
  const [open, setOpen] = useState<'search' | VoiceOpening | null>(null)
  const close = () => setOpen(null)
  // While there is a focus, the panels are not rendered, but `open` keeps its value. A search that
  // was open comes back afterwards, with an empty field, since its query went with the unmounted
  // component.
  const focus = useTrayFocus()
  const actions = useCommands({ ...trayActions(useTrayPlanner()) })
  const { listsNow } = useAppContext()
  const places = useCommands({
    ...mainWindow,
    // An item without a date of its own is opened at its deadline. The lists are read at the time
    // of the call. A task stored at 23:00 whose row begins at 00:00 is thus opened with 23:00; one
    // that `locateTask` doesn't find keeps the time of its row.
    goToTask({ id, date, deadline, startTime }: PlacedItem) {
      // After midnight, the row of a late task begins at 00:00.
      const stored = locateTask(id, listsNow())?.task
      openMainAt({
        action: 'goto-task',
        taskId: id,
        date: date ?? deadline,
        startTime: stored?.startTime ?? startTime,
      })
    },
  })
  return (
    <Classic form="tray" actions={actions} places={places}>
      <main lang={useLanguage()} className="flex h-dvh flex-col">
        <h1 className="sr-only">{t('common.zelvo')}</h1>
        <TrayQuickAdd onSearch={() => setOpen('search')} onVoice={() => setOpen({ listensAtOnce: true })} />
        {hasFailed && (
          <p role="alert" className="bg-red-600 px-3 py-2 text-sm/5 text-white">
            {t('app.traySaveFailed')}
          </p>
        )}
        <TrayReminderList toggleComplete={actions.toggleComplete} />
        {focus ? (
          <TrayFocusCard focus={focus} />
        ) : (
          <>
            <TrayCurrentTask />
            <div className="min-h-0 grow overflow-y-auto">
              {open === 'search' ? (
                <TraySearch onClose={close} />
              ) : open ? (
                <TrayVoice VoiceInput={VoiceInput} opening={open} onClose={close} />
              ) : (
                <DayPanel />
              )}
            </div>
          </>
        )}
      </main>
    </Classic>
  )
}

/**
 * These need nothing from the component, so they stand outside it and stay the same objects across
 * renders. `goToTask` is added inside because it reads the current lists.
 */
const mainWindow = {
  goToMoment: (date: string, startTime?: string | null) => openMainAt({ action: 'goto-date', date, startTime }),
  openHabits: () => openMainAt({ action: 'habits' }),
  openRoutines: () => openMainAt({ action: 'routines' }),
  openSmartSchedule: () => openMainAt({ action: 'schedule-inbox' }),
  openReschedule: () => openMainAt({ action: 'reschedule' }),
  goToGoal: (goalId: string) => openMainAt({ action: 'goals', goalId }),
  startFocus: () => openMainAt({ action: 'focus-mode' }),
  goToSession: (projectId: string, date: string) => openMainAt({ action: 'hyperzelvo', projectId, date }),
}

/** What the tray changes in its own copy. */
function useTrayPlanner() {
  // Gathers members of two contexts into the one planner that `trayActions` takes. `listsNow` and
  // `setRoutineCompletions` are there for reading: after a toggle, the actions look up the state
  // that was reached.
  const app = useAppContext()
  const feature = useFeatureContext()
  return {
    toggleComplete: app.toggleComplete,
    moveToInbox: app.moveToInbox,
    moveToRecycleBin: app.moveToRecycleBin,
    clearDeadline: app.clearDeadline,
    postponeTask: app.postponeTask,
    scheduleTaskAtNextSlot: app.scheduleTaskAtNextSlot,
    incrementHabit: feature.incrementHabit,
    setHabitCount: feature.setHabitCount,
    toggleRoutineCompletion: feature.toggleRoutineCompletion,
    dismissGettingStarted: app.dismissGettingStarted,
    finishGettingStarted: app.finishGettingStarted,
    generateBriefing: feature.generateBriefing,
    keepBriefing: feature.keepBriefing,
    dismissBriefing: feature.dismissBriefing,
    listsNow: app.listsNow,
    setRoutineCompletions: feature.setRoutineCompletions,
  }
}
