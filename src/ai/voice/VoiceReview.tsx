/*
 * Lists the new tasks and then the edits of a result, each group under its own heading and only if
 * it has entries. It holds no copy of the result: each row reports a change or a removal, which
 * goes up through `setResult` as a function of the latest result. One id in `editing` decides
 * which task shows its fields, so opening one closes another.
 */
import type { ReactNode } from 'react'
import { useReach } from '../../ui/useReach'
import { useTranslation } from '../../ui/useTranslation'
import { VoiceEditRow } from './VoiceEditRow'
import { VoiceTaskRow } from './VoiceTaskRow'
import type { VoiceResult } from './voiceTypes'

interface VoiceReviewProps {
  result: VoiceResult
  /**
   * Takes a function, not a finished result, so that two changes in quick succession build on each
   * other instead of the second undoing the first.
   */
  setResult(change: (result: VoiceResult) => VoiceResult): void
  /** The id of the task whose fields are open. */
  editing: string | null
  setEditing(id: string | null): void
}

/**
 * Returns a new array and leaves the old one as it was; an id that is not there changes nothing.
 */
const without = <Entry extends { id: string }>(entries: Entry[], id: string) => entries.filter(entry => entry.id !== id)

/** As many as most people say in one breath. */
const rowsAtOnce = 5

/** What was understood, row by row: tasks can be corrected, and all can be taken out. */
export function VoiceReview({ result, setResult, editing, setEditing }: VoiceReviewProps) {
  const { t } = useTranslation()
  const { tasks, edits, error } = result
  // One limit runs over both lists, tasks first. With 3 tasks, 4 edits and a reach of 5, all 3
  // tasks and 2 edits are drawn. With 7 tasks the edits get `Math.max(0, 5 - 7)`, so none: a plain
  // -2 would make `slice` count from the end and show some.
  const reach = useReach(tasks.length + edits.length, rowsAtOnce, rowsAtOnce)
  return (
    <>
      {tasks.length > 0 && (
        <Rows
          heading={
            <>
              {t('voice.newTask', { count: tasks.length })}
              {error && <span className="font-normal text-gold"> {t('voice.aiFallback')}</span>}
            </>
          }
        >
          {tasks.slice(0, reach).map(task => (
            <VoiceTaskRow
              key={task.id}
              task={task}
              isEditing={task.id === editing}
              setEditing={isEditing => setEditing(isEditing ? task.id : null)}
              onChange={change =>
                setResult(latest => ({
                  ...latest,
                  tasks: latest.tasks.map(other => (other.id === task.id ? { ...other, ...change } : other)),
                }))
              }
              onRemove={() => setResult(latest => ({ ...latest, tasks: without(latest.tasks, task.id) }))}
            />
          ))}
        </Rows>
      )}
      {edits.length > 0 && (
        <Rows heading={t('voice.editCount', { count: edits.length })}>
          {edits.slice(0, Math.max(0, reach - tasks.length)).map(edit => (
            <VoiceEditRow
              key={edit.id}
              edit={edit}
              onRemove={() => setResult(latest => ({ ...latest, edits: without(latest.edits, edit.id) }))}
            />
          ))}
        </Rows>
      )}
    </>
  )
}

const Rows = ({ heading, children }: { heading: ReactNode; children: ReactNode }) => (
  <section className="grid grid-cols-1 gap-2">
    <h3 className="text-sm font-semibold text-soft">{heading}</h3>
    <ul className="ruled rounded-lg border">{children}</ul>
  </section>
)
