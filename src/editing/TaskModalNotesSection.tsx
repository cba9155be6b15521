/*
 * Draws the foldable notes and subtasks at the foot of the task form. resolveNotesTarget decides
 * whose they are: those of a draft are wrapped as a task and changed through draftOperations,
 * which write into the draft with setNewTask, while for a stored task the panel gets no
 * operations. Stored notes are also copied into the form's own task. Whether the section is open
 * is remembered in local storage for the next form.
 */
import { ChevronDown, NotebookPen } from 'lucide-react'
import { type MouseEvent, memo, useDeferredValue, useId, useMemo, useState } from 'react'
import { flushSync } from 'react-dom'
import { useAppContext } from '../core'
import { readText, writeText } from '../platform/localStore'
import { hasNotesContent, type NewTask, type Task } from '../tasks'
import { useTranslation } from '../ui/useTranslation'
import { type DraftNotesAction, reduceDraftNotes, resolveNotesTarget } from './draftNotes'
import { useNewTask } from './newTaskContext'
import type { NotesOperations } from './notes/notesOperations'
import { TaskNotesPanel } from './notes/TaskNotesPanel'

const openKey = 'tl-task-modal-notes'

/**
 * Anything but "1" counts as folded, also when nothing has been stored yet. useState gets the
 * function itself and calls it as the form is mounted, not with each drawing.
 */
export const opensUnfolded = () => readText(openKey) === '1'

/**
 * Writing to storage can throw, for instance when it is full or blocked. Folding has to work all
 * the same, so the error ends here.
 */
function rememberOpen(isOpen: boolean) {
  try {
    writeText(openKey, isOpen ? '1' : '0')
  } catch {
    // The next form opens without them, no more.
  }
}

/** The notes and subtasks in the form. Those of a new task are kept with it, all others are changed where they are. */
export const TaskModalNotesSection = memo(function TaskModalNotesSection() {
  const panelId = useId()
  const { setNewTask, mobileEditingTask: editingTask, setMobileEditingTask } = useAppContext()
  const { tasks, unscheduledTasks, recurringTasks } = useAppContext()
  const [isOpen, setOpen] = useState(opensUnfolded)

  const { schedulingFromInboxId: schedulingId, notesDraftKey = '', notes, subtasks } = useNewTask()
  // Stays the same object while the key does, so a letter in the notes doesn't hand new operations
  // to the panel.
  const operations = useMemo(() => draftOperations(notesDraftKey, setNewTask), [notesDraftKey, setNewTask])
  const target = resolveNotesTarget({ editingTask, schedulingId, tasks, unscheduledTasks, recurringTasks })
  const isDraft = target?.kind === 'draft'
  // The draft poses as a task under its key, with an empty title, so that the panel needs one
  // shape for both. Without a target this is undefined, and the section isn't drawn.
  const task: Task | undefined = isDraft ? { id: notesDraftKey, title: '', notes, subtasks } : target?.task
  // The first letter is shown before its dot.
  const hasContent = useDeferredValue(task !== undefined && hasNotesContent(task))
  if (!task) return null

  /** A task that is deleted elsewhere meanwhile is saved anew from the form's copy. */
  const keepWithForm = (notes: string) =>
    setMobileEditingTask(copy => (copy?.id === task.id ? { ...copy, notes } : copy))
  const toggle = ({ currentTarget }: MouseEvent) => {
    // Has the panel in the page before the next step measures it. With an ordinary update, the
    // section would still have its old height, and the scrolling would stop short.
    flushSync(() => setOpen(!isOpen))
    // They unfold at the foot of the form, out of sight.
    currentTarget.parentElement?.scrollIntoView({ block: 'nearest' })
    // isOpen is still the value from before the press, even after flushSync, so its opposite is
    // what is shown now. Storing comes last, as it has no part in what is seen.
    rememberOpen(!isOpen)
  }
  return (
    <section className="rounded-lg border">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={panelId}
        onClick={toggle}
        className="flex min-h-touch w-full items-center gap-2 rounded-lg px-3 text-left text-soft -outline-offset-2 hover:text-ink"
      >
        <Heading hasContent={hasContent} isOpen={isOpen} />
      </button>
      <div id={panelId} hidden={!isOpen} className="px-3 pt-1 pb-3">
        {isOpen && (
          <TaskNotesPanel
            task={task}
            draftOperations={isDraft ? operations : undefined}
            onNotesStored={keepWithForm}
            compact={false}
            noAutoFocus
          />
        )}
      </div>
    </section>
  )
})

/**
 * Takes two booleans, so typing notes draws it again just when the first letter comes or the last
 * one goes.
 */
const Heading = memo(function Heading({ hasContent, isOpen }: { hasContent: boolean; isOpen: boolean }) {
  const { t } = useTranslation()
  return (
    <>
      <NotebookPen size={18} />
      {t('sched.notesSubtasks')}
      {hasContent && <span className="size-2 rounded-full bg-accent" />}
      <ChevronDown size={18} className={`ml-auto transition-transform ${isOpen ? 'rotate-180' : ''}`} />
    </>
  )
})

/** For the form with this key: what comes late doesn't reach the next one. */
function draftOperations(key: string, setNewTask: (change: (task: NewTask) => NewTask) => void): NotesOperations {
  // Each action is applied to the draft as it is at that moment, so two in a row both count. The
  // task's id that the operations receive is ignored: the key says which draft is meant.
  const change = (action: DraftNotesAction) => setNewTask(task => reduceDraftNotes(task, key, action))
  return {
    updateTaskNotes: (_, notes) => change({ type: 'notes', notes }),
    addSubtask(_, title) {
      // Made outside the change, so that the caller gets back the very subtask that is stored.
      // Made within it, the id would differ if the change ran twice.
      const subtask = { id: crypto.randomUUID(), title, completed: false }
      change({ type: 'addSubtask', subtask })
      return subtask
    },
    toggleSubtask: (_, id) => change({ type: 'toggleSubtask', id }),
    deleteSubtask: (_, id) => change({ type: 'deleteSubtask', id }),
    updateSubtaskTitle: (_, id, title) => change({ type: 'renameSubtask', id, title }),
  }
}
