/*
 * Holds the form for a new, continued or existing Do and turns it into a record on submit. The
 * opening values are kept as a baseline, times and progress live in local state, and the title and
 * chosen task live in a kept form that outlasts the component. From these each render derives the
 * link, whether completion is allowed and whether the form is locked. Saving and deleting both
 * pass a function that builds the record to submit, which handles the write, its errors and the
 * closing.
 */
import { type FormEvent, useId, useState } from 'react'
import { useAppContext, useBusyWhile, useFeatureContext, useKeptForm } from '../../core'
import { displayTitle } from '../../lib/titleText'
import { Button } from '../../ui/Button'
import { KeyCap } from '../../ui/KeyCap'
import { Labelled } from '../../ui/Labelled'
import { Layer } from '../../ui/Layer'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useTranslation } from '../../ui/useTranslation'
import { untimedDoPoint } from '../doTimes'
import { deleteDo, type LinkCandidate } from '../doWriting'
import { capturePlanSnapshot } from '../ledger/completionEdges'
import { completionAllowed } from '../records'
import { DoProgressField } from './DoProgressField'
import { DoTimesFields } from './DoTimesFields'
import { DoTitleField } from './DoTitleField'
import { type DoEditorRequest, type DoForm, openedForm, writtenDo } from './doForm'
import { describeLinkPlace } from './linkSearch'
import { type DoSubmitInput, useDoSubmit } from './useDoSubmit'

type DoEditorProps = DoEditorRequest &
  DoSubmitInput & {
    writable: boolean
    /**
     * Whether the linked task is completed at present; taken as false when absent.
     */
    taskCompleted?: boolean
    /** Completes the task of the Do. Absent where that can't be done. */
    onCompleteTask?(): void
    linkCandidates?: LinkCandidate[]
  }

/** Writes a Do down, or changes its times and progress. A dialog, which is a sheet on phones. */
export function DoEditor(props: DoEditorProps) {
  const { record, initial, writable, taskCompleted = false, onCompleteTask, linkCandidates = [] } = props
  const { records, pendingIds } = props
  const { t } = useTranslation()
  const { isMobile, formatTime } = useAppContext()
  const { multiUserEnabled, meUserSyncId } = useFeatureContext()
  // Null unless several users are enabled, so writtenDo gets no user to assign in single use.
  const me = multiUserEnabled ? meUserSyncId : null
  const headingId = useId()
  // Computed once, on the first render. Later props don't move this baseline, against which
  // changes are judged.
  const [opened] = useState(() => openedForm(props))
  const [fields, setFields] = useState(opened)
  // A turned tablet changes the view, and with it the editor goes.
  const typed = useKeptForm(`do:${record?.id ?? 'new'}`, () => ({
    title: opened.title,
    linked: null as LinkCandidate | null,
  }))
  // The kept title overrides the one in fields, so a title must be changed through typed.change;
  // setting it with change would have no effect.
  const form = { ...fields, title: typed.form.title }
  // One id for all tries to save a new Do.
  const [id] = useState(() => record?.id ?? `manual:${crypto.randomUUID()}`)
  // Ends the kept form first, so that the next editor under the same key doesn't start with this
  // title and link.
  const onClose = () => {
    typed.end()
    props.onClose()
  }
  // The wrapped onClose replaces the one in props, so closing after a submit also ends the kept
  // form.
  const { submit, isSubmitting, isHeld, error, setError } = useDoSubmit({ ...props, onClose })

  // Null for a new Do, and also for a timed, deleted or invalid record.
  const point = record ? untimedDoPoint(record) : null
  const continuing = initial?.continuing
  // A continued Do already has its link, so a choice left in the kept form is ignored.
  const chosen = continuing ? null : typed.form.linked
  // Since it was chosen, the task may have another plan.
  const linked = linkCandidates.find(({ task }) => task.id === chosen?.task.id) ?? chosen
  // Built anew on each render, so the plan snapshot follows the candidate's present data and not
  // that of the moment of choosing.
  const link = continuing ?? (linked && linkTo(linked))
  // A new Do can be completed here only without a link; for a recorded one, the record and the
  // state of its task decide.
  const canComplete = record ? completionAllowed(record, { taskCompleted }) : !link
  // Blocks a change to completed, not a record that already was: its times can still be saved
  // after its task was reopened.
  const isBlocked = form.progress === 'completed' && record?.progress !== 'completed' && !canComplete
  // The id of a new Do is stable from the first render, so a save that is still waiting is
  // recognized here too.
  const isPending = isHeld || pendingIds.includes(id)
  // Locks the fields, saving and deleting. Closing stays possible while a save is pending, but not
  // while it is being submitted.
  const isLocked = isSubmitting || isPending || !writable
  // Compares with what was opened, so typing something and taking it back counts as unchanged.
  const isChanged = (Object.keys(form) as (keyof DoForm)[]).some(field => form[field] !== opened[field])
  // Merges into the latest state and not into that of the render, so two changes in a single event
  // both last.
  const change = (changes: Partial<DoForm>) => setFields(fields => ({ ...fields, ...changes }))

  const close = () => {
    // Cancel, Esc and the backdrop come through here and do nothing during a submit.
    if (!isSubmitting) onClose()
  }
  // Stays in force for as long as the editor is mounted, not just during a save.
  useBusyWhile(true)
  // On phones the back gesture closes the editor. The selector includes a form with aria-busy,
  // which this form has while it is submitting.
  useHistoryBackClose({
    open: isMobile,
    key: 'ruzaDoEditor',
    onClose,
    coveredBy: '.z-\\[90\\], form[aria-busy=true]',
  })

  function save(event: FormEvent) {
    // Keeps the browser from sending the form and loading a page.
    event.preventDefault()
    // Only a new Do without a link needs a typed title, and spaces alone don't count as one. The
    // record is built inside the callback, so its time is that of the submit and not of the
    // render.
    if (!record && !link && !form.title.trim()) setError('ruza.view.titleRequired')
    else submit(() => writtenDo({ form, record, id, link, me, records, taskCompleted, now: new Date() }))
  }

  return (
    <Layer
      level={80}
      onClose={close}
      // A slip beside the dialog must not cost what was typed or chosen.
      closesOnBackdrop={!isChanged}
      aria-labelledby={headingId}
      backdrop={{
        className: isMobile
          ? 'flex items-end bg-backdrop'
          : 'grid place-items-center overflow-y-auto overscroll-contain bg-backdrop p-6',
      }}
      className={`w-full animate-appear bg-surface shadow-float ${isMobile ? 'max-h-[88%] overflow-y-auto overscroll-contain rounded-t-xl pb-[env(safe-area-inset-bottom)]' : 'max-w-lg rounded-xl'}`}
    >
      {isMobile && <span className="mx-auto mt-2 block h-1 w-10 rounded-full bg-edge" />}
      <form
        noValidate
        aria-busy={isSubmitting}
        onSubmit={save}
        className="grid grid-cols-1 gap-4 px-4 pt-3 pb-4 desk:px-6 desk:pt-4 desk:pb-5"
      >
        <h2 id={headingId} className="text-lg font-semibold">
          {t(record ? 'common.edit' : continuing ? 'ruza.view.continueDo' : 'ruza.view.addDo')}
        </h2>
        {record ? (
          <RecordedTitle title={form.title} />
        ) : (
          <DoTitleField
            title={form.title}
            isLocked={isLocked}
            link={link && { title: link.title, place: linked ? describeLinkPlace(linked, { t, formatTime }) : '' }}
            candidates={linkCandidates}
            onType={title => typed.change({ title })}
            onLink={linked => typed.change({ linked })}
            onUnlink={linked ? () => typed.change({ linked: null }) : undefined}
          />
        )}
        {point && (
          <p className="text-sm text-soft">{t('ruza.view.completionPoint', { time: `${point.date} ${point.time}` })}</p>
        )}
        <DoTimesFields form={form} record={record} point={point} isLocked={isLocked} onChange={change} />
        <DoProgressField
          value={form.progress}
          onChange={progress => change({ progress })}
          isLocked={isLocked}
          record={record}
          canComplete={canComplete}
          isBlocked={isBlocked}
          taskCompleted={taskCompleted}
          offersTask={onCompleteTask !== undefined}
        />
        {onCompleteTask && (
          <div className="grid gap-1">
            <Button
              disabled={isChanged}
              onClick={() => {
                // The button is disabled while the form has changes, so closing right after this
                // call drops no edited times or progress.
                onCompleteTask()
                onClose()
              }}
            >
              {t('ruza.view.completeTask')}
            </Button>
            <p className="text-sm text-soft">
              {t(isChanged ? 'ruza.view.completeTaskSaveFirst' : 'ruza.view.completeTaskHint')}
            </p>
          </div>
        )}
        {isPending && <p role="status">{t('ruza.view.pendingSave')}</p>}
        {error && (
          <p role="alert" className="text-red">
            {error}
          </p>
        )}
        <div className="flex gap-2">
          <Button type="submit" look="primary" disabled={isLocked || isBlocked} className="grow">
            {t(isSubmitting ? 'common.loading' : record ? 'common.save' : 'ruza.view.addDo')}
          </Button>
          {record && (
            <Button
              look="danger"
              disabled={isLocked}
              onClick={() => submit(() => deleteDo({ records, record, now: new Date() }))}
            >
              {t('common.delete')}
            </Button>
          )}
          <Button disabled={isSubmitting} onClick={close}>
            {t(isPending ? 'common.close' : 'common.cancel')}
          </Button>
        </div>
        {!isMobile && (
          <p className="text-center text-sm text-soft">
            <KeyCap>Enter</KeyCap> {t('common.save')} • <KeyCap>Esc</KeyCap> {t('common.cancel')}
          </p>
        )}
      </form>
    </Layer>
  )
}

/** In full, however long it is. */
function RecordedTitle({ title }: { title: string }) {
  // The title is shown in a disabled textarea and not in an input because it can then wrap and
  // grow with its text. The hint is tied to the field by id, so that screen readers announce it as
  // well.
  const { t } = useTranslation()
  const hintId = useId()
  return (
    <div className="grid grid-cols-1 gap-1">
      <Labelled label={t('task.title')}>
        <textarea
          rows={1}
          disabled
          aria-describedby={hintId}
          value={displayTitle(title)}
          className="field-sizing-content min-h-touch resize-none field-frame border-line bg-well px-3 py-2 text-soft"
        />
      </Labelled>
      <p id={hintId} className="text-sm text-soft">
        {t('ruza.view.capturedTitle')}
      </p>
    </div>
  )
}

/**
 * Brings a chosen candidate into the form that the title field and writtenDo use, with the task's
 * own users. The snapshot is taken for the date on which the task is planned, which may differ
 * from the date of the Do.
 */
const linkTo = ({ task }: LinkCandidate) => ({
  title: task.title,
  task,
  assignedUserSyncIds: task.assignedUserSyncIds,
  planSnapshot: capturePlanSnapshot(task, task.date),
})
