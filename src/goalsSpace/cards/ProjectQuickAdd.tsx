/*
 * Shows a button that turns into a one-line form, and makes a project task out of what is typed
 * there. The text lives in a store under the project's id, so it outlasts the card, while open or
 * closed is local state. Submitting trims the text, passes it up to be added as an undoable
 * change, then closes the form. Cancel and Escape close it by the same path, which also empties
 * the text.
 */
import { Check, Plus, X } from 'lucide-react'
import { useState } from 'react'
import { useAppContext, useUnsentText } from '../../core'
import { type Goal, type Project, projectColor } from '../../goals'
import { usualMinutes } from '../../lib/usualMinutes'
import { type Task, topProjectOrder } from '../../tasks'
import { Button } from '../../ui/Button'
import { useEscape } from '../../ui/escapeStack'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'

interface ProjectQuickAddProps {
  project: Project
  parentGoal: Goal | null
  inbox: Task[]
}

/**
 * Builds the task without storing it. The caller appends it to the list, so its rank in the
 * project comes from `projectOrder`, worked out from the inbox given here. Spreading 0 or
 * undefined adds nothing, so a project with no assigned users leaves that field out instead of
 * writing an empty list.
 */
export const newStep = (title: string, project: Project, goal: Goal | null, inbox: Task[], now: Date): Task => ({
  id: crypto.randomUUID(),
  projectOrder: topProjectOrder(inbox),
  title,
  duration: usualMinutes,
  color: projectColor(project, goal ?? undefined),
  completed: false,
  isAllDay: false,
  notes: '',
  subtasks: [],
  priority: 0,
  projectId: project.id,
  ...(project.assignedUserSyncIds?.length && { assignedUserSyncIds: project.assignedUserSyncIds }),
  lastModified: now.toISOString(),
})

/** Jots down the project's next step. A line that was not added is there again with the card. */
export function ProjectQuickAdd({ project, parentGoal, inbox }: ProjectQuickAddProps) {
  const { t } = useTranslation()
  const { setUnscheduledTasks, pushUndo } = useAppContext()
  const [title, setTitle] = useUnsentText(`project:${project.id}`)
  // Read on the first render only: text left over from before opens the form at once, and later
  // typing does not affect this.
  const [isOpen, setOpen] = useState(title !== '')
  // Lets the button take the focus when the form has just closed, so keyboard users keep their
  // place. On the first render it is false, or each card would grab the focus as it appears.
  const [wasClosed, setWasClosed] = useState(false)
  if (!isOpen) {
    return (
      <Button look="text" autoFocus={wasClosed} className="w-full text-sm" onClick={() => setOpen(true)}>
        <Plus size={16} />
        {t('task.addTask')}
      </Button>
    )
  }
  return (
    <QuickAddForm
      title={title}
      onTitleChange={setTitle}
      onAdd={text => {
        // Made outside the updater, so that an updater run twice still appends the same task with
        // the same id.
        const step = newStep(text, project, parentGoal, inbox, new Date())
        pushUndo(() => setUnscheduledTasks(tasks => [...tasks, step]))
      }}
      onClose={() => {
        // The text must be emptied here, or the kept line would open the form again the next time
        // the card appears.
        setTitle('')
        setOpen(false)
        setWasClosed(true)
      }}
    />
  )
}

interface QuickAddFormProps {
  title: string
  onTitleChange(title: string): void
  onAdd(title: string): void
  onClose(): void
}

function QuickAddForm({ title, onTitleChange, onAdd, onClose }: QuickAddFormProps) {
  const { t } = useTranslation()
  useEscape(true, onClose)
  return (
    <form
      onSubmit={event => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault()
        const text = title.trim()
        // A line of spaces only is not added, and the form stays open.
        if (!text) return
        onAdd(text)
        onClose()
      }}
      className="flex items-center rounded-md border border-edge focus-within:border-accent"
    >
      <input
        // biome-ignore lint/a11y/noAutofocus: the press asked for it
        autoFocus
        aria-label={t('task.addTask')}
        placeholder={t('task.titlePlaceholder')}
        value={title}
        onChange={event => onTitleChange(event.target.value)}
        className="min-h-touch w-full min-w-0 bg-transparent px-3 outline-none"
      />
      <IconButton type="submit" label={t('common.add')}>
        <Check size={18} />
      </IconButton>
      <IconButton label={t('common.cancel')} onClick={onClose}>
        <X size={18} />
      </IconButton>
    </form>
  )
}
