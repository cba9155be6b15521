/*
 * Puts together what can be written about a task: notes linked from its title, the description
 * from a calendar, its own notes and its subtasks. Writes go to the draft's operations if there
 * are some, otherwise to the app's. The panel decides which section comes first for the focus and
 * hands a focus request on to that one. Its own notes are typed through `useTypedNotes`, which
 * holds the text until it is saved, or passes it on at once for a draft.
 */
import { type SyntheticEvent, useState } from 'react'
import { useAppContext, useSyncContext } from '../../core'
import { titleWikiLinks } from '../../lib/titleText'
import { cardKey, firstNotesSection, isImportedEvent, type Task, type TaskId } from '../../tasks'
import { fieldsOf, isTypedInto } from '../../ui/lostField'
import { useTranslation } from '../../ui/useTranslation'
import { LinkedNotes } from './LinkedNotes'
import { LongNotes } from './LongNotes'
import { NotesField } from './NotesField'
import type { NotesOperations } from './notesOperations'
import { SubtaskList } from './SubtaskList'
import { useTypedNotes } from './useTypedNotes'

interface TaskNotesPanelProps {
  task: Task
  /** Of a task that doesn't exist yet, whose notes stand in a form: each letter goes there at once. */
  draftOperations?: NotesOperations
  /** Hears of each text that is stored. */
  onNotesStored?(notes: string): void
  /**
   * Chooses the height of the fields: low and growing with the text, or tall and resizable by
   * hand.
   */
  compact?: boolean
  noAutoFocus?: boolean
  /** Counted up to bring the focus into the notes. */
  focusNoteRequest?: number
  /** After Shift+Enter. */
  onNoteSaved?(): void
}

/**
 * Keeps clicks and double clicks in the panel from also reaching the handlers of the element
 * around it.
 */
const stayHere = (event: SyntheticEvent) => event.stopPropagation()

/** The notes and subtasks of a task. */
export function TaskNotesPanel({
  task,
  draftOperations,
  onNotesStored,
  compact = true,
  ...notes
}: TaskNotesPanelProps) {
  const { t } = useTranslation()
  const app = useAppContext()
  const hasVault = useSyncContext().obsidianConfig?.enabled === true
  const operations = draftOperations ?? app
  // For an imported task, `notes` is the calendar's description, which is shown further down for
  // reading. What the user writes about it stands in `eventNote`, so that is the text to edit.
  const ownNotes = (task.imported ? task.eventNote : task.notes) ?? ''
  // A link that the title names twice gives one entry. Without an enabled vault there are none,
  // and the task's own notes are shown even when empty.
  const wikilinks = hasVault ? [...new Set(titleWikiLinks(task.title))] : []
  const showLinked = wikilinks.length > 0
  // Beside linked notes, own ones stay while they are being emptied.
  const [hadNotes] = useState(Boolean(ownNotes.trim()))
  // True from the first drawing on if there were notes then, so emptying them beside linked notes
  // doesn't take the field away under the cursor. Notes that arrive later count too.
  const hasLocalNotes = hadNotes || Boolean(ownNotes.trim())
  const fieldStyle = compact ? 'min-h-18 resize-none not-supports-[field-sizing:content]:resize-y' : 'min-h-48 resize-y'
  // Names of linked notes that couldn't be read, as `LinkedNotes` reports them. They go into the
  // choice of the first section.
  const [linkedNoteStates, setLinkedNoteStates] = useState<Record<string, { error: boolean }>>({})
  // Either 'own', or an object with the link that comes first. The result sends a focus request to
  // one section instead of to both.
  const first = firstNotesSection({ wikilinks, showLinked, linkedNoteStates, hasLocalNotes })
  // Taken out of the rest, since spreading it into `OwnNotes` below would override the request
  // chosen there.
  const { focusNoteRequest = 0, ...shared } = notes
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: presses only don't go on to what the panel belongs to
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div className="grid grid-cols-1 gap-3" {...fieldsOf(cardKey(task))} onClick={stayHere} onDoubleClick={stayHere}>
      {showLinked && (
        <LinkedNotes
          key={`linked:${cardKey(task)}`}
          owner={cardKey(task)}
          wikilinks={wikilinks}
          first={typeof first === 'object' ? first?.link : undefined}
          focusNoteRequest={focusNoteRequest}
          noAutoFocus={notes.noAutoFocus}
          className={fieldStyle}
          onUnreadable={name => setLinkedNoteStates(states => ({ ...states, [name]: { error: true } }))}
          onNoteSaved={notes.onNoteSaved}
        />
      )}
      {task.imported && task.notes?.trim() && (
        <section>
          <p className="mb-1 text-sm text-soft">{t('task.calendarDescription')}</p>
          {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it can be scrolled by keys */}
          <div tabIndex={0} className="max-h-40 overflow-y-auto wrap-anywhere">
            <LongNotes text={task.notes} />
          </div>
        </section>
      )}
      {(!showLinked || hasLocalNotes) && (
        <OwnNotes
          key={cardKey(task)}
          owner={cardKey(task)}
          label={t(showLinked ? 'task.localNotes' : task.imported ? 'task.yourNotes' : 'task.notes')}
          stored={ownNotes}
          store={text => {
            // Passes the task along as it is shown here, besides its id.
            operations.updateTaskNotes(task.id, text, task)
            onNotesStored?.(text)
          }}
          storesAtOnce={draftOperations !== undefined}
          className={fieldStyle}
          focusNoteRequest={first === 'own' ? focusNoteRequest : 0}
          {...shared}
        />
      )}
      {hasVault && !showLinked && !isImportedEvent(task) && !ownNotes && !task.subtasks?.length && (
        <p className="text-sm text-soft">{t('task.wikilinkHint')}</p>
      )}
      {!isImportedEvent(task) && (
        <SubtaskList taskId={task.id} subtasks={task.subtasks} operations={operations} canGenerate={!draftOperations} />
      )}
    </div>
  )
}

interface OwnNotesProps extends Pick<TaskNotesPanelProps, 'noAutoFocus' | 'focusNoteRequest' | 'onNoteSaved'> {
  owner: TaskId
  label: string
  stored: string
  store(text: string): void
  /**
   * True for a draft: each change goes to `store` as it is typed, without waiting for `save`.
   */
  storesAtOnce: boolean
  className: string
}

/**
 * Switches the task's own notes between reading and typing. The text lives in `useTypedNotes`;
 * this component decides when the field is open and when to save.
 */
function OwnNotes(props: OwnNotesProps) {
  const { owner, label, stored, store, storesAtOnce, className, noAutoFocus, focusNoteRequest = 0, onNoteSaved } = props
  const { t } = useTranslation()
  const { text, setText, save } = useTypedNotes(`task:${owner}`, stored, store, storesAtOnce)
  // Opens for typing when nothing is stored yet, when the hook brings back words that differ from
  // the stored ones, or when the field was being typed into before this mounting. Otherwise the
  // notes are first shown for reading.
  const [isEditing, setEditing] = useState(!stored || text !== stored || isTypedInto(owner, label))
  // Starts with the request present at mounting, so that one doesn't open the field by itself.
  // Mounted with 1, stored notes stay closed until the number becomes 2.
  const [answeredRequest, setAnsweredRequest] = useState(focusNoteRequest)
  // Setting state while drawing makes React draw again at once, before the children. Remembering
  // the number ends this after one round, and the field is already open when `NotesField` hears of
  // the request.
  if (focusNoteRequest !== answeredRequest) {
    setAnsweredRequest(focusNoteRequest)
    setEditing(true)
  }
  return (
    <section>
      <p className="mb-1 text-sm text-soft">{label}</p>
      <NotesField
        label={label}
        placeholder={t('task.notesFormattingPlaceholder')}
        text={text}
        onChange={setText}
        isEditing={isEditing}
        onEdit={() => setEditing(true)}
        onLeave={save}
        onFinish={() => {
          // Saves before the field closes. Emptied notes leave it open, as there would be nothing
          // to read, but `onNoteSaved` is called either way.
          save()
          if (text) setEditing(false)
          onNoteSaved?.()
        }}
        takesFocus={!noAutoFocus}
        focusRequest={answeredRequest}
        className={className}
      />
    </section>
  )
}
