/*
 * Shows a project's template tasks and lets them be added, edited and deleted. The list belongs to
 * the parent: every change builds a new array and hands it to onChange, and the rows follow from
 * the tasks that come back as props. The pencil puts a task into editing, which opens the dialog,
 * and saving there returns through the same onChange. Typed text that was not submitted is kept
 * outside the list, under a key for the project or for the task.
 */
import { Pencil, Plus, Trash2 } from 'lucide-react'
import { useId, useState } from 'react'
import { useBusyWhile, useKeptForm, useUnsentText } from '../../core'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Dialog'
import { IconButton } from '../../ui/IconButton'
import { LeftOverNotice } from '../../ui/LeftOverNotice'
import { TextField } from '../../ui/TextField'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useTranslation } from '../../ui/useTranslation'
import type { TemplateTask } from './sessionBlock'

interface TemplateTasksProps {
  projectId: string
  tasks: TemplateTask[]
  onChange(tasks: TemplateTask[]): void
}

/** What is to be done in every session. A name that was not added is there again with the list. */
export function TemplateTasks({ projectId, tasks, onChange }: TemplateTasksProps) {
  const { t } = useTranslation()
  const titleId = useId()
  // The project's id is part of the key, so a half-typed name for one project does not turn up in
  // the field of another.
  const [name, setName] = useUnsentText(`template:${projectId}`)
  // The task as it was when its pencil was pressed, or null while the dialog is closed. It does
  // not follow later changes to tasks.
  const [editing, setEditing] = useState<TemplateTask | null>(null)
  return (
    <section aria-labelledby={titleId}>
      <p id={titleId} className="mb-1 text-sm text-soft">
        {t('goals.templateTasks')} {t('goals.templateTasksHint')}
      </p>
      <ul>
        {tasks.map(task => (
          <li key={task.id} className="flex items-center border-b">
            <span className="min-w-0 grow py-1.5">
              <span className="block wrap-anywhere">{task.name}</span>
              {task.notes && (
                <span title={task.notes} className="block truncate text-sm text-soft">
                  {task.notes}
                </span>
              )}
            </span>
            <IconButton label={`${t('common.edit')}${t('common.colon')}${task.name}`} onClick={() => setEditing(task)}>
              <Pencil size={16} />
            </IconButton>
            <IconButton
              label={`${t('common.delete')}${t('common.colon')}${task.name}`}
              onClick={() => onChange(tasks.filter(other => other !== task))}
            >
              <Trash2 size={16} />
            </IconButton>
          </li>
        ))}
      </ul>
      <form
        onSubmit={event => {
          event.preventDefault()
          // A name of blanks alone adds nothing, and the text stays in the field.
          if (!name.trim()) return
          // " Read " is added as "Read", at the end of the list. The id is made here because the
          // row keys and the dialog's save both tell tasks apart by it, so two tasks may share a
          // name.
          onChange([...tasks, { id: crypto.randomUUID(), name: name.trim(), notes: '' }])
          // This empties the kept text too. Otherwise the added name would be back at the next
          // opening.
          setName('')
        }}
        className="mt-2 flex rounded-md border border-edge focus-within:border-accent"
      >
        <input
          aria-label={t('goals.addTaskPlaceholder')}
          placeholder={t('goals.addTaskPlaceholder')}
          value={name}
          onChange={event => setName(event.target.value)}
          className="min-h-touch w-full min-w-0 bg-transparent px-3 outline-none"
        />
        <IconButton type="submit" label={t('common.add')} disabled={!name.trim()}>
          <Plus size={18} />
        </IconButton>
      </form>
      {editing && (
        <TemplateTaskDialog
          task={editing}
          onSave={changed => {
            // The list can change while the dialog is open. If the task has gone from it by then,
            // map would find nothing to replace and the edit would be lost, so the task is
            // appended instead. With tasks a and b, saving b gives a and the new b; if b was
            // removed meanwhile, it comes back after a.
            const isThere = tasks.some(({ id }) => id === changed.id)
            onChange(isThere ? tasks.map(task => (task.id === changed.id ? changed : task)) : [...tasks, changed])
          }}
          onClose={() => setEditing(null)}
        />
      )}
    </section>
  )
}

interface TemplateTaskDialogProps {
  task: TemplateTask
  onSave(task: TemplateTask): void
  onClose(): void
}

function TemplateTaskDialog({ task, onSave, onClose }: TemplateTaskDialogProps) {
  const { t } = useTranslation()
  const noteId = useId()
  // Keyed by the task's id, so that each task has its own kept text. The task itself supplies the
  // starting values.
  const kept = useKeptForm(`template:${task.id}`, () => ({ name: task.name, notes: task.notes }))
  const { name, notes } = kept.form
  // While something differs, the app counts as busy and a click on the backdrop does not close the
  // dialog.
  const isChanged = Object.keys(kept.changes).length > 0
  // Used by Save and Cancel, where the typed text is finished with, so the kept form is ended
  // first. The dialog's own closing and the back button call the bare onClose, which leaves the
  // kept form alone.
  const close = () => {
    kept.end()
    onClose()
  }
  useBusyWhile(isChanged)
  useHistoryBackClose({ key: 'templateTask', onClose, coveredBy: '' })
  return (
    // A slip beside the dialog must not cost what was typed.
    <Dialog
      level={90}
      title={t('goals.editTemplateTask')}
      closeLabel={t('common.close')}
      closesOnBackdrop={!isChanged}
      onClose={onClose}
    >
      <form
        className="grid gap-4"
        onSubmit={event => {
          event.preventDefault()
          if (!name.trim()) return
          // Spreading the task first carries over its id, by which the list finds the entry to
          // replace.
          onSave({ ...task, name, notes })
          close()
        }}
      >
        {kept.isLeftOver && <LeftOverNotice onDrop={kept.drop} />}
        <TextField
          autoFocus
          label={t('habit.habitName')}
          value={name}
          onChange={event => kept.change({ name: event.target.value })}
        />
        <div className="grid gap-1">
          <label htmlFor={noteId} className="text-sm text-soft">
            {t('goals.templateTaskNote')} {t('goals.templateTaskNoteHint')}
          </label>
          <textarea
            id={noteId}
            rows={3}
            placeholder={t('goals.optionalNote')}
            value={notes}
            onChange={event => kept.change({ notes: event.target.value })}
            className="field-frame px-3 py-2"
          />
        </div>
        <div className="flex justify-end gap-3">
          <Button onClick={close}>{t('common.cancel')}</Button>
          <Button type="submit" look="primary" disabled={!name.trim()}>
            {t('common.save')}
          </Button>
        </div>
      </form>
    </Dialog>
  )
}
