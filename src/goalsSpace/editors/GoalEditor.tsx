/*
 * Lets the user create a goal or edit an existing one, in a draft that the kept form holds under a
 * key for that goal. Edits go into the draft, and saving passes on just the changed fields of an
 * existing goal, or the whole form of a new one. The description has two homes: the goal's own
 * field, or the linked note as long as that note is there. Saving therefore asks the note first,
 * then ends the draft, then calls the owner. Linking a note midway moves a typed description into
 * the stored goal, so that it isn't saved a second time from here.
 */
import { Link2 } from 'lucide-react'
import { useRef, useState } from 'react'
import { useAppContext, useFeatureContext, useKeptForm, useSyncContext } from '../../core'
import type { LinkedNoteHandle } from '../../editing'
import { areasInOrder, type Goal, type Project } from '../../goals'
import { AssigneePicker } from '../../household'
import { mergeText } from '../../lib/mergeText'
import { defaultTaskColor, taskColorHex } from '../../lib/taskColors'
import { noteLinkOf } from '../../obsidian'
import { Button } from '../../ui/Button'
import { LeftOverNotice } from '../../ui/LeftOverNotice'
import { SelectField } from '../../ui/SelectField'
import { Switch } from '../../ui/Switch'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import { LinkedDescription } from '../LinkedDescription'
import { isFromLifeZelvo, isLinkedWithLifeZelvo } from '../lifeZelvo'
import { CreateNoteCheckbox } from './CreateNoteCheckbox'
import { NoteLinkControls } from './NoteLinkControls'
import { ColorChoice, PlanForm, StatusChoice } from './PlanForm'

/**
 * What the editor may hand to its owner: fields of the goal itself, and the wish for a note, which
 * is offered for a new goal alone.
 */
export type GoalFields = Pick<
  Goal,
  | 'title'
  | 'description'
  | 'areaId'
  | 'startDate'
  | 'targetDate'
  | 'color'
  | 'status'
  | 'assignedUserSyncIds'
  | 'hideStalled'
> & {
  /** Once set, it stays. */
  synced_to_lifezelvo?: boolean
  /** Of a new goal: whether it gets a note in the vault. */
  createNote?: boolean
}

/**
 * The values a draft starts with. A new goal starts today, while an existing goal without a start
 * date keeps none, which is why that line asks for the goal and not for the date. A tracking flag
 * that is false or absent becomes undefined, the same value the switch writes when it is turned
 * off.
 */
const fieldsOf = (goal: Goal | undefined, today: string) => ({
  title: goal?.title ?? '',
  description: goal?.description ?? '',
  areaId: goal?.areaId,
  startDate: goal ? goal.startDate : today,
  targetDate: goal?.targetDate,
  color: goal?.color ?? defaultTaskColor,
  status: goal?.status ?? ('active' as const),
  assignedUserSyncIds: goal?.assignedUserSyncIds ?? [],
  hideStalled: goal?.hideStalled ?? false,
  synced_to_lifezelvo: Boolean(goal?.synced_to_lifezelvo) || undefined,
  createNote: undefined as boolean | undefined,
})

interface GoalEditorProps {
  /** None for a new goal. */
  initial?: Goal
  /**
   * Looked at just for their status, to decide whether the goal may be completed.
   */
  childProjects?: Project[]
  /** Is given what was changed here; all fields of a new goal. */
  onSave(changes: Partial<GoalFields>): void
  /**
   * Called after the draft has been ended and the text typed for the note dropped.
   */
  onCancel(): void
  onDelete?(): void
}

/**
 * A link whose note is missing counts as no link for the description: the plain text field comes
 * back, and the link controls below it offer to link again.
 */
export function GoalEditor({ initial, childProjects = [], onSave, onCancel, onDelete }: GoalEditorProps) {
  const { t } = useTranslation()
  const { isMobile, today } = useAppContext()
  const { areas, goals, updateGoal } = useFeatureContext()
  // The goal as it is now, whereas initial is what the editor was given. A link made while the
  // editor is open shows up here, and so does a description that was changed elsewhere. It is
  // undefined for a new goal or one that is no longer in the list.
  const present = goals.find(({ id }) => id === initial?.id)
  const link = noteLinkOf(present)
  // Empty while the plain text field is shown, so saving and cancelling have to allow for null.
  const note = useRef<LinkedNoteHandle>(null)
  const { isSharingIntents } = useSyncContext()
  // Each existing goal has a draft of its own, such as 'goal:house'; new goals share 'goal:new'.
  const { form, changes, begunWith, isLeftOver, change, drop, end } = useKeptForm(`goal:${initial?.id ?? 'new'}`, () =>
    fieldsOf(initial, today),
  )
  // True from the start for an existing goal, so choosing another area never recolours it. A new
  // goal follows its area's colour until a swatch is chosen.
  const [hasOwnColor, setOwnColor] = useState(Boolean(initial))
  // Archived projects don't stand in the way, only active ones do. Without child projects this is
  // true.
  const isReady = childProjects.every(({ status }) => status !== 'active')
  const { startDate, targetDate } = form

  /** What was typed so far moves into the note, as if it had been saved before. */
  function handOverDescription() {
    // Without a change there is nothing to move, and a new goal has no record yet to move it to.
    if (!initial || changes.description === undefined) return
    updateGoal(initial.id, { description: form.description.trim() })
    // Back to the starting text, which takes the description out of the changes. Otherwise saving
    // would write it once more from here, beside the note.
    change({ description: initial.description ?? '' })
  }

  // Nothing is passed on until the linked note has taken its text. If it refuses, the editor stays
  // open with its draft.
  async function save() {
    // The vault had another text: both stand in the field now, to be looked at.
    if (note.current && !(await note.current.save())) return
    // Has to come after the note's answer, since a refused save must leave the draft as it is.
    end()
    // The changes hold the title as it was typed, so the trimmed one replaces it below. The form
    // can't be submitted with a title of nothing but spaces.
    const title = form.title.trim()
    const typed = form.description.trim()
    // Three texts meet here: the one the draft began with, the one typed, and the one stored now.
    // With the first as the common ground, an edit made elsewhere in the meantime isn't simply
    // overwritten. A goal that isn't in the list has nothing to merge with, so the typed text
    // stands. For an existing goal the result is used only if the description was changed here.
    const description = present ? mergeText(begunWith.description, typed, present.description ?? '') : typed
    onSave(
      initial
        ? { ...changes, ...(changes.title && { title }), ...('description' in changes && { description }) }
        : { ...form, title, description },
    )
  }
  return (
    <PlanForm
      isChanged={Object.keys(changes).length > 0}
      canSave={form.title.trim() !== ''}
      submitLabel={t(initial ? 'common.save' : 'goals.createGoal')}
      onSubmit={save}
      onCancel={() => {
        // The note's text is held outside this form, so it has to be dropped separately. The
        // handle is null when no note is shown.
        note.current?.drop()
        end()
        onCancel()
      }}
      extra={
        initial &&
        onDelete && (
          <Button look="danger" className="-ml-4" onClick={onDelete}>
            {t('goals.deleteGoal')}
          </Button>
        )
      }
    >
      {isLeftOver && <LeftOverNotice onDrop={drop} />}
      <TextField
        label={t('common.titleRequired')}
        placeholder={t('goals.goalTitlePlaceholder')}
        autoFocus={!initial && !isMobile}
        value={form.title}
        onChange={event => change({ title: event.target.value })}
      />
      {link && !link.missing ? (
        <LinkedDescription
          ref={note}
          link={link}
          placeholder={t('goals.optionalDescription')}
          className="max-h-60 min-h-18 resize-y overflow-y-auto"
        />
      ) : (
        <label className="grid gap-1">
          <span className="text-sm text-soft">{t('common.description')}</span>
          <textarea
            rows={2}
            placeholder={t('goals.optionalDescription')}
            value={form.description}
            onChange={event => change({ description: event.target.value })}
            className="field-sizing-content max-h-60 min-h-18 resize-y field-frame px-3 py-2"
          />
        </label>
      )}
      {initial ? (
        <NoteLinkControls kind="goal" id={initial.id} onLinked={handOverDescription} />
      ) : (
        <CreateNoteCheckbox
          checked={form.createNote === true}
          onChange={createNote => change({ createNote: createNote || undefined })}
        />
      )}
      <SelectField
        label={t('goals.area')}
        choices={[
          { value: '', label: t('goals.noDefinedArea') },
          ...areasInOrder(areas).map(({ id, name }) => ({ value: id, label: name || t('goals.untitledArea') })),
        ]}
        value={form.areaId ?? ''}
        onChange={event => {
          // The empty choice matches no area, which leaves areaId undefined and, for a goal
          // without a colour of its own, brings back the default colour.
          const area = areas.find(({ id }) => id === event.target.value)
          change({ areaId: area?.id, ...(!hasOwnColor && { color: area?.color || defaultTaskColor }) })
        }}
      />
      <div className="grid grid-cols-[repeat(auto-fit,minmax(9rem,1fr))] gap-3">
        <TextField
          type="date"
          label={t('goals.startDate')}
          value={startDate ?? ''}
          onChange={event => change({ startDate: event.target.value || undefined })}
        />
        <TextField
          type="date"
          label={t('common.targetDate')}
          value={targetDate ?? ''}
          onChange={event => change({ targetDate: event.target.value || undefined })}
        />
      </div>
      {startDate && targetDate && startDate > targetDate && (
        <p role="alert" className="text-sm text-gold">
          {t('goals.startAfterTarget')}
        </p>
      )}
      <ColorChoice
        color={form.color}
        onChoose={color => {
          // From now on a change of area leaves the colour alone.
          setOwnColor(true)
          change({ color })
        }}
      />
      <span aria-hidden className="-mt-3 h-1 rounded-full" style={{ backgroundColor: taskColorHex(form.color) }} />
      <AssigneePicker
        label={t('goals.assignedTo')}
        value={form.assignedUserSyncIds}
        onChange={assignedUserSyncIds => change({ assignedUserSyncIds })}
      />
      {initial && (
        <StatusChoice
          status={form.status}
          onChoose={status => change({ status })}
          barrier={isReady ? null : t('goals.completeProjectsFirst')}
        />
      )}
      <Switch
        label={t('goals.hideStalledLabel')}
        hint={t('goals.hideStalledHint')}
        checked={form.hideStalled}
        onChange={hideStalled => change({ hideStalled })}
      />
      {initial && isLinkedWithLifeZelvo(initial) ? (
        <p className="flex items-center gap-2 text-sm text-soft">
          <Link2 size={16} aria-hidden />
          {t(isFromLifeZelvo(initial) ? 'goals.fromLifeZelvo' : 'goals.trackedInLifeZelvo')}
        </p>
      ) : (
        isSharingIntents && (
          <Switch
            label={t('goals.trackInLifeZelvo')}
            checked={form.synced_to_lifezelvo === true}
            onChange={isTracked => change({ synced_to_lifezelvo: isTracked || undefined })}
          />
        )
      )}
    </PlanForm>
  )
}
