/*
 * Renders a single-page planner: a heading with undo, redo and help, an entry form, then the
 * scheduled and inbox lists. State such as the tasks, the new-task draft and the title being
 * edited lives in the app context; the components here read it and call its handlers, keeping no
 * state of their own. Both lists share one row component, and the form's preview and the rows
 * share one line of facts.
 */
import { Circle, CircleCheck, CircleQuestionMark, Pencil, Redo2, Trash2, Undo2 } from 'lucide-react'
import { type FormEvent, memo, useEffect, useId } from 'react'
import { useTranslation } from 'react-i18next'
import { DetectedDetailsChips, SuggestionDropdown, suggestionId } from '../editing'
import { toDateKey } from '../lib/civilDate'
import { monthAndDay } from '../lib/dateLabels'
import { formatDuration } from '../lib/durationText'
import { formatDateForLocale } from '../lib/localeText'
import type { Task } from '../tasks'
import { Button } from '../ui/Button'
import { IconButton } from '../ui/IconButton'
import { Switch } from '../ui/Switch'
import { TextField } from '../ui/TextField'
import { TitleText } from '../ui/TitleText'
import { useLanguage } from '../ui/useLanguage'
import { useAppContext } from './contexts'

/** The stored tasks and a form to add one: the layout that stands in until there are others. */
export function PlainPage() {
  return (
    <main lang={useLanguage()} className="mx-auto grid max-w-2xl gap-6 px-4 pt-4 pb-32 desk:pt-10">
      <Heading />
      <QuickEntry />
      <ScheduledTasks />
      <InboxTasks />
    </main>
  )
}

function Heading() {
  const { t } = useTranslation()
  const language = useLanguage()
  // selectedDate also decides which repeating tasks the scheduled list shows, so the heading names
  // that day, while the clock below it shows the current time.
  const { selectedDate, isMobile, performUndo, performRedo, setShowMobileRecycleBin, setShowHelpModal } =
    useAppContext()
  return (
    <header className="flex items-center">
      <div className="grow">
        <h1 className="text-xl font-semibold">
          {formatDateForLocale(selectedDate, { weekday: 'long', month: 'long', day: 'numeric' }, language)}
        </h1>
        <Clock />
      </div>
      <IconButton label={t('shortcuts.undoAction')} onClick={performUndo}>
        <Undo2 size={20} />
      </IconButton>
      <IconButton label={t('shortcuts.redoAction')} onClick={performRedo}>
        <Redo2 size={20} />
      </IconButton>
      {!isMobile && (
        <IconButton label={t('app.recycleBin')} onClick={() => setShowMobileRecycleBin(true)}>
          <Trash2 size={20} />
        </IconButton>
      )}
      <IconButton label={t('app.helpFeedback')} onClick={() => setShowHelpModal(true)}>
        <CircleQuestionMark size={20} />
      </IconButton>
    </header>
  )
}

function Clock() {
  const { currentTime, use24HourClock } = useAppContext()
  // hour12 is set explicitly, so the user's clock setting wins over the habit of the language.
  const time = formatDateForLocale(currentTime, { timeStyle: 'short', hour12: !use24HourClock }, useLanguage())
  return <p className="text-soft">{time}</p>
}

function QuickEntry() {
  const { t } = useTranslation()
  const { showAddTask, openNewTaskForm, newTask, setNewTask, addTask, dismissNlChip } = useAppContext()

  // Here the form is always open.
  useEffect(() => {
    // Runs again whenever showAddTask turns false, so a form closed elsewhere, for example after
    // adding, is opened anew. Once the flag is true the effect does nothing, which keeps it from
    // looping.
    if (!showAddTask) openNewTaskForm()
  }, [showAddTask, openNewTaskForm])

  function add(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page. addTask gets no
    // argument, because the draft is already in the context.
    event.preventDefault()
    addTask()
  }
  // Notes and the inbox switch update the draft through a function, so each change keeps the other
  // fields, including those detected from the title. For an inbox task the preview is given only
  // the duration: a draft with a date, a time and 30 minutes shows just the 30 minutes, while the
  // draft keeps the rest.
  return (
    <form onSubmit={add} className="grid gap-3 rounded-lg bg-surface p-4 shadow-card">
      <TitleField />
      <DetectedDetailsChips chips={newTask.nlChips ?? []} onDismiss={dismissNlChip} />
      <TextField
        label={t('task.notes')}
        value={newTask.notes ?? ''}
        onChange={({ target }) => setNewTask(task => ({ ...task, notes: target.value }))}
      />
      <Switch
        label={t('task.addToInbox')}
        checked={newTask.openInInbox === true}
        onChange={openInInbox => setNewTask(task => ({ ...task, openInInbox }))}
      />
      <div className="flex items-center gap-3">
        <span className="grow text-soft">
          <TaskFacts task={newTask.openInInbox ? { duration: newTask.duration } : newTask} />
        </span>
        <Button type="submit" look="primary">
          {t('common.add')}
        </Button>
      </div>
    </form>
  )
}

function TitleField() {
  const { t } = useTranslation()
  // Ties the text field to its dropdown for screen readers. Focus stays in the field, and the
  // highlighted option is named by an id built from this one and its index, so both components
  // must receive the same value.
  const listId = useId()
  const { newTask, newTaskInputRef, handleNewTaskInputChange, handleNewTaskInputKeyDown } = useAppContext()
  const { suggestions, selectedSuggestionIndex, suggestionContext, applySuggestionForNewTask } = useAppContext()
  // The suggestion state is shared through the context, so the list opens only when the
  // suggestions belong to the new task; otherwise the dropdown gets an empty array.
  const isListOpen = suggestionContext === 'newTask'
  return (
    <div data-suggestion-area className="relative">
      <TextField
        ref={newTaskInputRef}
        label={t('task.title')}
        placeholder={t(newTask.openInInbox ? 'task.titlePlaceholderInbox' : 'task.titlePlaceholderScheduled')}
        autoComplete="off"
        role="combobox"
        aria-expanded={isListOpen}
        aria-controls={listId}
        aria-activedescendant={isListOpen ? suggestionId(listId, selectedSuggestionIndex) : undefined}
        value={newTask.title}
        onChange={handleNewTaskInputChange}
        onKeyDown={handleNewTaskInputKeyDown}
      />
      <SuggestionDropdown
        id={listId}
        label={t('suggestions.detectedDetails')}
        suggestions={isListOpen ? suggestions : []}
        selectedIndex={selectedSuggestionIndex}
        onSelect={applySuggestionForNewTask}
      />
    </div>
  )
}

/**
 * Sort key compared as text, which follows time only while dates are year first and times are
 * zero-padded: '09:00' comes before '10:00', but '9:00' would come after it. An empty time sorts
 * ahead of the timed tasks of its date.
 */
const startOf = ({ date, startTime }: Task) => `${date} ${startTime}`

/** All that is planned, with what repeats on the selected day. */
function ScheduledTasks() {
  const { t } = useTranslation()
  const { tasks, getTasksForDate, selectedDate } = useAppContext()
  // Only recurring entries are taken from the day's list. Ordinary tasks come from tasks already,
  // and one present in both would show twice under the same React key.
  const repeating = getTasksForDate(toDateKey(selectedDate), false).filter(task => task.isRecurring)
  // Spreading into a new array matters, because sort works in place and would otherwise reorder
  // the context's own list.
  const planned = [...tasks, ...repeating].sort((a, b) => startOf(a).localeCompare(startOf(b)))
  return <TaskList title={t('reminders.scheduledTasks')} tasks={planned} />
}

/**
 * Shown in the order the context holds them, without sorting.
 */
function InboxTasks() {
  const { t } = useTranslation()
  return <TaskList title={t('settings.inbox')} tasks={useAppContext().unscheduledTasks} />
}

function TaskList({ title, tasks }: { title: string; tasks: Task[] }) {
  // Two of these lists are on the page at once, so each needs its own heading id for its section
  // to be labelled correctly.
  const id = useId()
  return (
    <section aria-labelledby={id}>
      <h2 id={id} className="mb-2 font-semibold">
        {title} <span className="text-soft">{tasks.length}</span>
      </h2>
      <ul className="grid gap-2">
        {tasks.map(task => (
          <TaskRow key={task.id} task={task} />
        ))}
      </ul>
    </section>
  )
}

/**
 * memo compares the task by reference, so a change has to arrive as a new object; one altered in
 * place would not redraw the row by itself. Changes in the context still do.
 */
const TaskRow = memo(function TaskRow({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { toggleComplete, moveToRecycleBin, startEditingTask, editingTaskId } = useAppContext()
  // The row whose id equals editingTaskId swaps its title for a text field, while its facts and
  // notes stay visible. Recurring tasks get no delete button.
  return (
    <li className="flex items-center gap-1 rounded-md bg-surface shadow-card">
      <IconButton
        label={t(task.completed ? 'sched.markIncomplete' : 'sched.markComplete')}
        onClick={() => toggleComplete(task.id)}
      >
        {task.completed ? <CircleCheck size={20} className="text-green" /> : <Circle size={20} />}
      </IconButton>
      <div className="min-w-0 grow py-1.5">
        {editingTaskId === task.id ? (
          <EditedTitle />
        ) : (
          <p className={`wrap-anywhere ${task.completed ? 'text-soft line-through' : ''}`}>
            <TitleText title={task.title} />
          </p>
        )}
        <p className="text-sm text-soft">
          <TaskFacts task={task} />
        </p>
        {task.notes && <p className="text-sm wrap-anywhere">{task.notes}</p>}
      </div>
      <IconButton label={t('common.edit')} onClick={() => startEditingTask(task)}>
        <Pencil size={18} />
      </IconButton>
      {!task.isRecurring && (
        <IconButton label={t('common.delete')} onClick={() => moveToRecycleBin(task.id)}>
          <Trash2 size={18} />
        </IconButton>
      )}
    </li>
  )
})

/**
 * Takes no task, because the text and the target of the save are held in the context. That state
 * and the input ref exist once, so only one row at a time may show this field. Leaving the field
 * saves the title.
 */
function EditedTitle() {
  const { t } = useTranslation()
  const { editingTaskText, editingInputRef, handleEditInputChange, handleEditKeyDown, saveTaskTitle } = useAppContext()
  return (
    <TextField
      ref={editingInputRef}
      label={t('task.title')}
      // The press that opened it asked for this.
      autoFocus
      value={editingTaskText}
      onChange={handleEditInputChange}
      onKeyDown={handleEditKeyDown}
      onBlur={saveTaskTitle}
    />
  )
}

/**
 * The entry form passes an object with nothing but a duration, so code using this type must cope
 * with the other fields being absent.
 */
type Planned = Pick<Task, 'date' | 'startTime' | 'isAllDay' | 'duration'>

function TaskFacts({ task: { date, startTime, isAllDay, duration } }: { task: Planned }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { formatTime } = useAppContext()
  // An all-day task shows that label even if it has a start time. A missing date or a duration of
  // 0 leaves a falsy entry here, which the filter below removes before joining, so no stray
  // separator appears. With no facts at all the result is an empty string.
  const facts = [
    date && monthAndDay(date, 'short', language),
    isAllDay ? t('task.allDay') : formatTime(startTime),
    duration && formatDuration(duration, t),
  ]
  return facts.filter(Boolean).join(' · ')
}
