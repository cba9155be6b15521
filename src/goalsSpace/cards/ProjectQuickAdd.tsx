import { Check, Plus, X } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppContext, useBusyWhile } from '../../core'
import { type Goal, type Project, projectColor } from '../../goals'
import { type Task, topProjectOrder } from '../../tasks'
import { Button } from '../../ui/Button'
import { useEscape } from '../../ui/escapeStack'
import { IconButton } from '../../ui/IconButton'

interface ProjectQuickAddProps {
  project: Project
  parentGoal: Goal | null
  inbox: Task[]
}

export const newStep = (title: string, project: Project, goal: Goal | null, inbox: Task[], now: Date): Task => ({
  id: crypto.randomUUID(),
  projectOrder: topProjectOrder(inbox),
  title,
  duration: 30,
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

/** Jots down the project's next step. */
export function ProjectQuickAdd({ project, parentGoal, inbox }: ProjectQuickAddProps) {
  const { t } = useTranslation()
  const [isOpen, setOpen] = useState(false)
  if (!isOpen) {
    return (
      <Button look="text" className="w-full text-sm" onClick={() => setOpen(true)}>
        <Plus size={16} />
        {t('task.addTask')}
      </Button>
    )
  }
  return <QuickAddForm project={project} parentGoal={parentGoal} inbox={inbox} onClose={() => setOpen(false)} />
}

function QuickAddForm({ project, parentGoal, inbox, onClose }: ProjectQuickAddProps & { onClose(): void }) {
  const { t } = useTranslation()
  const { setUnscheduledTasks } = useAppContext()
  const [title, setTitle] = useState('')
  useEscape(true, onClose)
  useBusyWhile(title !== '')
  return (
    <form
      onSubmit={event => {
        event.preventDefault()
        const text = title.trim()
        if (!text) return
        setUnscheduledTasks(tasks => [...tasks, newStep(text, project, parentGoal, inbox, new Date())])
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
        onChange={event => setTitle(event.target.value)}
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
