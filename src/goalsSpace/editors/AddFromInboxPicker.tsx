/*
 * Offers the tasks of the inbox in a dialog, where some can be ticked and moved into a project
 * together. The button's component holds only whether the dialog is open; the ticks and the search
 * text live in the dialog's content. Taking the tasks assigns them in one undoable change, shows a
 * notice with an undo action and closes the dialog.
 */
import { Inbox } from 'lucide-react'
import { useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { SheetDialog } from '../../editing'
import type { Goal, Project } from '../../goals'
import { queryPattern } from '../../lib/queryPattern'
import { defaultTaskColor } from '../../lib/taskColors'
import { extractTags, plainTitle } from '../../lib/titleText'
import type { Task, TaskId } from '../../tasks'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import { assignInboxTasksToProject, inboxCandidatesForProject } from '../inboxPicks'

interface AddFromInboxPickerProps {
  project: Project
  parentGoal: Goal | null
}

/** A button that opens the inbox, to take tasks from it into the project. */
export function AddFromInboxPicker(props: AddFromInboxPickerProps) {
  const { t } = useTranslation()
  const [isOpen, setOpen] = useState(false)
  const close = () => setOpen(false)
  return (
    <>
      <IconButton label={t('goals.addFromInbox')} onClick={() => setOpen(true)}>
        <Inbox size={16} />
      </IconButton>
      {isOpen && (
        <SheetDialog
          historyKey="inboxPicks"
          title={t('goals.addFromInboxTo', { project: props.project.title })}
          label={t('goals.addFromInbox')}
          closeLabel={t('common.close')}
          onClose={close}
        >
          <InboxPicks {...props} onClose={close} />
        </SheetDialog>
      )}
    </>
  )
}

/** From here on a long inbox can be searched. */
const shortList = 6

/**
 * Mounted only while the dialog is open, so ticks and search text start empty each time.
 */
function InboxPicks({ project, parentGoal, onClose }: AddFromInboxPickerProps & { onClose(): void }) {
  const { t } = useTranslation()
  const { isMobile, unscheduledTasks, setUnscheduledTasks, pushUndo, setUndoToast } = useAppContext()
  const { projects, isVisibleForUser } = useFeatureContext()
  // Holds ids and not tasks, so a tick survives when a task object is replaced by a changed copy.
  const [chosen, setChosen] = useState<ReadonlySet<TaskId>>(new Set())
  const [query, setQuery] = useState('')
  // Worked out anew on each render, so the list follows the inbox while the dialog is open.
  const candidates = inboxCandidatesForProject(unscheduledTasks, projects, isVisibleForUser)
  const wanted = queryPattern(query.trim())
  // The search narrows only what is seen. A ticked task that it hides stays ticked, is counted and
  // is added with the rest.
  const shown = candidates.filter(task => wanted.test(task.title))
  // Counted over the candidates and not as the size of `chosen`: if 3 are ticked and one of them
  // leaves the inbox meanwhile, the button says 2. At 0 it is disabled.
  const count = candidates.filter(task => chosen.has(task.id)).length
  if (candidates.length === 0) return <p className="py-4 text-soft">{t('goals.inboxEmptyForProjects')}</p>

  function toggle(id: TaskId) {
    // A copy, because React compares state by identity and would not draw again for the same set
    // changed in place.
    const next = new Set(chosen)
    // `delete` returns false when the id was not in the set, and just then it is added, so one
    // line ticks and unticks.
    if (!next.delete(id)) next.add(id)
    setChosen(next)
  }
  function take() {
    // Works on the list that the updater receives, not on the one last drawn, so changes made in
    // between are kept.
    pushUndo(() =>
      setUnscheduledTasks(tasks =>
        assignInboxTasksToProject(tasks, chosen, { project, goal: parentGoal, projects, now: new Date() }),
      ),
    )
    // The count is the one from the render in which the button was pressed, so the notice names
    // the same number as the button did.
    setUndoToast({ message: t('goals.addedFromInbox', { count, project: project.title }), actionable: true })
    onClose()
  }
  // The search field depends on all candidates and not on those shown: 6 have none, 7 have one,
  // and it does not vanish while typing narrows the list.
  return (
    <div className="grid grid-cols-1 gap-4">
      {candidates.length > shortList && (
        <TextField
          label={t('goals.filterInbox')}
          autoFocus={!isMobile}
          value={query}
          onChange={event => setQuery(event.target.value)}
        />
      )}
      <ul aria-label={t('goals.inboxTasks')} className="max-h-[50dvh] overflow-y-auto">
        {shown.map(task => (
          <InboxPick key={task.id} task={task} isChosen={chosen.has(task.id)} onToggle={() => toggle(task.id)} />
        ))}
        {shown.length === 0 && <li className="text-soft">{t('goals.noInboxMatch')}</li>}
      </ul>
      <div className="flex justify-end gap-3">
        <Button onClick={onClose}>{t('common.cancel')}</Button>
        <Button look="primary" disabled={count === 0} onClick={take}>
          {count > 0 ? t('goals.addTasks', { count }) : t('goals.chooseTasks')}
        </Button>
      </div>
    </div>
  )
}

/**
 * The label encloses the whole row, so a press anywhere on it ticks the box. Tags are taken from
 * the title and shown after it in a softer colour, each with its # in front.
 */
const InboxPick = ({ task, isChosen, onToggle }: { task: Task; isChosen: boolean; onToggle(): void }) => (
  <li>
    <label className="flex min-h-touch items-center gap-3 rounded-md px-2 hover:bg-well">
      <input type="checkbox" checked={isChosen} onChange={onToggle} className="size-4 shrink-0 accent-accent" />
      <span className={`size-2.5 shrink-0 rounded-full ${task.color || defaultTaskColor}`} />
      <span className="min-w-0 py-1.5 wrap-anywhere">
        {plainTitle(task.title)}
        <span className="ml-2 text-sm text-soft">
          {extractTags(task.title)
            .map(tag => `#${tag}`)
            .join(' ')}
        </span>
      </span>
    </label>
  </li>
)
