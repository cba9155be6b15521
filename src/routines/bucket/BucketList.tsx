/*
 * Shows the bucket list in a dialog: a shared note above one or two columns of ideas. The columns
 * are filtered out of the unscheduled tasks at each drawing, so there is no second copy to keep in
 * step. Headings, the note and the hiding of the second list come from bucketConfig and are
 * changed through updateBucketConfig, while showing completed items is state of the open dialog
 * alone.
 */
import { CircleCheck, CircleCheckBig } from 'lucide-react'
import { useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { NotesField, SheetDialog, trimWhenDone, useTypedNotes } from '../../editing'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { fieldsOf } from '../../ui/lostField'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useTranslation } from '../../ui/useTranslation'
import { BucketColumn } from './BucketColumn'
import { bucketItems } from './bucketItems'

/** Two lists of ideas for some day, and a note for them all. */
export function BucketList() {
  const { t } = useTranslation()
  const { setShowBucketList } = useAppContext()
  return (
    <SheetDialog
      historyKey="tlBucketList"
      title={t('bucket.title')}
      closeLabel={t('common.close')}
      wide
      onClose={() => setShowBucketList(false)}
    >
      <Lists />
    </SheetDialog>
  )
}

function Lists() {
  const { t } = useTranslation()
  const { unscheduledTasks, bucketConfig, updateBucketConfig } = useAppContext()
  const { isVisibleForUser } = useFeatureContext()
  // Not part of the configuration, so completed items are shown again whenever Lists is mounted
  // anew.
  const [showsDone, setShowsDone] = useState(true)
  const { headings, secondListHidden } = bucketConfig
  // The second list is worked out even while it is hidden, as its count of open items stands on
  // the button that brings it back.
  const [first, second] = (['b1', 'b2'] as const).map(bucket => bucketItems(unscheduledTasks, bucket, isVisibleForUser))
  // Two names give two lists, but the type of map's result doesn't say so. The check narrows both
  // for the lines below.
  if (!first || !second) return null
  const hasDone = first.done.length + second.done.length > 0
  // Hiding hands the column an empty list, so BucketColumn needs no flag for it.
  const doneOf = ({ done }: typeof first) => (showsDone ? done : [])
  // With a finger, the keyboard would cover the lists.
  const takesFocus = !matchMedia('(pointer: coarse)').matches
  return (
    <div className="grid grid-cols-1 gap-3" {...fieldsOf('bucket')} {...useKeptFocus<HTMLDivElement>('input')}>
      <div className="flex min-h-touch items-center justify-between gap-2">
        <p className="text-soft">{t('bucket.subtitle')}</p>
        {hasDone && (
          <IconButton
            label={t(showsDone ? 'bucket.hideCompleted' : 'bucket.showCompleted')}
            onClick={() => setShowsDone(!showsDone)}
          >
            {showsDone ? <CircleCheckBig size={20} /> : <CircleCheck size={20} />}
          </IconButton>
        )}
      </div>
      <SpaceNote />
      <div className={`grid grid-cols-1 gap-6 ${secondListHidden ? '' : 'desk:grid-cols-2'}`}>
        <BucketColumn bucket="b1" open={first.open} done={doneOf(first)} takesFocus={takesFocus} />
        {!secondListHidden && <BucketColumn bucket="b2" open={second.open} done={doneOf(second)} takesFocus={false} />}
      </div>
      {secondListHidden && (
        <Button
          look="text"
          className="justify-self-start"
          onClick={() => updateBucketConfig({ secondListHidden: false })}
        >
          {t('bucket.showList', { list: headings.b2 })} {second.open.length > 0 && `(${second.open.length})`}
        </Button>
      )}
    </div>
  )
}

function SpaceNote() {
  const { t } = useTranslation()
  const { bucketConfig, updateBucketConfig } = useAppContext()
  const { text, setText, save } = useTypedNotes(
    'bucket',
    bucketConfig.notes,
    notes => updateBucketConfig({ notes: trimWhenDone(notes) }),
    false,
  )
  // An empty note starts as a field to type in. So does a text that differs from the stored note:
  // with "Dreams" stored and "Dreams of" typed, editing goes on.
  const [isEditing, setEditing] = useState(!text.trim() || text !== bucketConfig.notes)
  const finish = () => {
    save()
    // A blank note stays open for editing, as there would be nothing to read in its place.
    setEditing(!text.trim())
  }
  return (
    <NotesField
      label={t('task.notes')}
      placeholder={t('bucket.notesPlaceholder')}
      text={text}
      onChange={setText}
      isEditing={isEditing}
      onEdit={() => setEditing(true)}
      // Before a press, as a box that is drawn anew during its click isn't ticked. Only the window can have been left.
      onLeave={({ target }) => (target === document.activeElement ? save() : finish())}
      onFinish={finish}
      takesFocus={false}
      className="min-h-16"
    />
  )
}
