/*
 * Lists the tasks left undone, of today or of all time, and leads from a row to its task in the
 * planner. One context value both picks the list and, once set to null, closes the dialog. A press
 * closes the dialog first and then takes one of two routes: a task with a deadline goes through
 * the spotlight selection, another to its date, followed by a reveal on a phone or a delayed
 * scroll elsewhere. `When` words the day and time under the title.
 */
import { useAppContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { monthAndDay } from '../../lib/dateLabels'
import { taskColorHex } from '../../lib/taskColors'
import { plainTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Dialog'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { revealTask } from '../revealTask'
import { useBackOnPhone } from '../useBackOnPhone'

/** Until the view stands at the date. */
const scrollDelayMs = 150

/** What was not done, today or ever. A press leads there. */
export function IncompleteTasksModal() {
  const { t } = useTranslation()
  const { showIncompleteTasks, setShowIncompleteTasks, getIncompleteTasks } = useAppContext()
  const { todayIncompleteTasks, allTimeIncompleteTasks } = getIncompleteTasks()
  const { isMobile, goToDate, scrollToHour, setMobileActiveTab, setShowMobileDailySummary } = useAppContext()
  const { handleSpotlightSelect } = useAppContext()
  // Anything but 'today' gives the list of all time, null included: whether the dialog is open at
  // all is decided by whoever renders it.
  const isToday = showIncompleteTasks === 'today'
  const tasks = isToday ? todayIncompleteTasks : allTimeIncompleteTasks
  const close = () => setShowIncompleteTasks(null)
  useBackOnPhone('tlIncompleteTasks', close)

  function show(task: Task) {
    const { id, date, startTime, isAllDay, deadline } = task
    close()
    if (isMobile) setShowMobileDailySummary(false)
    // Of these tasks, only those in the inbox still have one.
    if (deadline) return handleSpotlightSelect({ task, source: 'inbox', date: '' })
    // The day is changed first, since the delayed scroll below counts on the view of that day. A
    // task without a date leaves the day as it is.
    if (date) goToDate(date)
    if (isMobile) {
      // The timeline tab is chosen before the task is looked up by its id. A phone reveals all-day
      // tasks and those without a start time too, while the other branch scrolls for a timed task
      // only.
      setMobileActiveTab('timeline')
      revealTask(id)
    } else if (startTime && !isAllDay) setTimeout(() => scrollToHour(startTime, true), scrollDelayMs)
  }
  return (
    <Dialog letsKeysPass title={t('app.incompleteTasks')} closeLabel={t('common.close')} onClose={close}>
      <p className="-mt-2 text-sm text-soft">
        {t(isToday ? 'common.today' : 'app.allTime')} — {t('zelvo.taskCount', { count: tasks.length })}
      </p>
      <ul className="-mx-3 my-3 max-h-[50dvh] overflow-y-auto">
        {tasks.length === 0 && <li className="px-3 py-4 text-center text-soft">{t('app.allTasksCompleted')}</li>}
        {tasks.map(task => (
          <li key={task.id}>
            <button
              type="button"
              onClick={() => show(task)}
              className="flex min-h-touch w-full items-baseline gap-3 rounded-md px-3 py-1.5 text-left -outline-offset-2 hover:bg-well"
            >
              <span
                className="size-2.5 shrink-0 rounded-full"
                style={{ backgroundColor: taskColorHex(task.color, task.nativeCalendarColor) }}
              />
              <span className="min-w-0 wrap-anywhere">
                {plainTitle(task.title)}
                <span className="block text-sm text-soft">
                  <When task={task} hasDate={!isToday} />
                </span>
              </span>
            </button>
          </li>
        ))}
      </ul>
      <Button className="w-full" onClick={close}>
        {t('common.close')}
      </Button>
    </Dialog>
  )
}

/**
 * Today's list needs the time alone, the other one the day as well, as in "Mar 11 · 09:00".
 */
function When({ task: { date, startTime, isAllDay }, hasDate }: { task: Task; hasDate: boolean }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { formatTime, today } = useAppContext()
  const time = isAllDay ? t('task.allDay') : formatTime(startTime)
  if (!hasDate) return time || t('ruza.view.linkAllDay')
  // Empty parts are dropped before the join, so no dot is left over: a date without a time gives
  // "Mar 11", and neither of them gives the label for no date. Today is passed as the day against
  // which the date is worded.
  const parts = [date && monthAndDay(date, 'short', language, dayAtNoon(today)), time].filter(Boolean)
  return parts.join(' · ') || t('spotlight.groupNoDate')
}
