/*
 * Shows one task, found by the id in the context, with its state, notes and subtasks to read but
 * not to change. The lookup runs on each render, so the dialog follows the lists and says that the
 * task is gone when it is not found or not visible for the user. The result of the lookup, the
 * task and where it was, is handed down whole: the place decides the words of the status and where
 * the button leads.
 */
import { Check } from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { plainTitle } from '../../lib/titleText'
import { completionDateOf, type LocatedTask, locateTask } from '../../tasks'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Dialog'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { LongNotes } from '../notes/LongNotes'
import { useBackOnPhone } from '../useBackOnPhone'

/** A look at the task to which a link in notes leads. */
export function TaskPeekDialog() {
  const { t } = useTranslation()
  const { peekedTaskId, setPeekedTaskId, tasks, unscheduledTasks, recurringTasks, recycleBin } = useAppContext()
  const { isVisibleForUser } = useFeatureContext()
  // The recycle bin is searched too, so a deleted task can still be read. It then has a status of
  // its own and no button to go to it.
  const found = locateTask(peekedTaskId, { tasks, unscheduledTasks, recurringTasks, recycleBin })
  const close = () => setPeekedTaskId(null)
  useBackOnPhone('tlTaskPeek', close)
  // With the id as its key, the dialog is built anew when another task is peeked at, so that no
  // state of the previous one, such as how far it was scrolled, carries over.
  return (
    <Dialog
      key={peekedTaskId}
      focusesClose
      level={90}
      title={t('followUp.peekTitle')}
      closeLabel={t('common.close')}
      onClose={close}
    >
      {found && isVisibleForUser(found.task) ? (
        <Found {...found} />
      ) : (
        <p className="text-soft">{t('followUp.peekGone')}</p>
      )}
    </Dialog>
  )
}

/**
 * Notes of blanks alone count as none. Without notes and subtasks the scrolling box has no
 * children, and its `empty:hidden` takes it out of the grid with its gap. The button is also left
 * out while the form for adding a task is open.
 */
function Found({ task, where }: LocatedTask) {
  const { showAddTask } = useAppContext()
  const { title, completed, notes } = task
  const subtasks = task.subtasks ?? []
  return (
    <div className="grid gap-3">
      <div>
        <p className={`text-lg font-medium wrap-anywhere ${completed ? 'line-through' : ''}`}>{plainTitle(title)}</p>
        <p className="text-sm text-soft">
          <Status task={task} where={where} />
        </p>
      </div>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it can be scrolled by keys */}
      <div tabIndex={0} className="grid max-h-[45dvh] grid-cols-1 gap-3 overflow-y-auto wrap-anywhere empty:hidden">
        {notes?.trim() && (
          <div>
            <LongNotes text={notes} />
          </div>
        )}
        {subtasks.length > 0 && (
          <ul>
            {subtasks.map(subtask => (
              <li key={subtask.id} className="flex gap-2 py-1">
                <span className="mt-0.5 grid size-5 shrink-0 place-items-center rounded-sm border border-edge text-accent">
                  {subtask.completed && <Check size={14} />}
                </span>
                <span className={subtask.completed ? 'text-soft line-through' : ''}>{subtask.title}</span>
              </li>
            ))}
          </ul>
        )}
      </div>
      {where !== 'deleted' && !showAddTask && <ShowButton task={task} where={where} />}
    </div>
  )
}

function Status({ task, where }: LocatedTask) {
  const { t } = useTranslation()
  const language = useLanguage()
  const dayOf = (date: string) =>
    formatDateForLocale(dayAtNoon(date), { weekday: 'short', month: 'short', day: 'numeric' }, language)
  // May give nothing even for a completed task, which then reads as completed without a day. The
  // result is used only if the task is completed.
  const doneOn = completionDateOf(task, task.date ?? '')
  const done = doneOn ? t('followUp.peekDone', { date: dayOf(doneOn) }) : t('common.completed')
  const planned = task.date ? t('followUp.peekOn', { date: dayOf(task.date) }) : t('followUp.peekInbox')
  // Two parts, done or not and then where. For a deleted task the deletion takes the place of the
  // planned day; a task without a date counts as one of the inbox.
  return `${task.completed ? done : t('followUp.peekNotDone')} · ${where === 'deleted' ? t('followUp.peekDeleted') : planned}`
}

function ShowButton({ task, where }: LocatedTask) {
  const { t } = useTranslation()
  const { setPeekedTaskId, setExpandedNotesTaskId, setDailyNotesModalDate, handleSpotlightSelect } = useAppContext()
  // Matters only for a task found in the inbox, where the flag tells archived ones from the rest.
  const inboxSource = task.archived ? 'archived' : 'inbox'
  const show = () => {
    setPeekedTaskId(null)
    // The notes with the link would cover the task.
    setExpandedNotesTaskId(null)
    setDailyNotesModalDate(null)
    // Whatever was not found in the inbox goes as 'scheduled'; deleted tasks do not get here, as
    // `Found` gives them no button. A missing date is passed as an empty text.
    handleSpotlightSelect({ task, source: where === 'inbox' ? inboxSource : 'scheduled', date: task.date ?? '' })
  }
  return <Button onClick={show}>{t('followUp.peekShow')}</Button>
}
