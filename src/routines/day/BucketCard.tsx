/*
 * Shows the routines of one bucket as chips, with a field for a new one. Pressing a chip puts the
 * routine into the draft for today or takes it out, while adding and deleting change the
 * definitions through the feature context, past the draft. Which card has its field open is known
 * to the parent. The field itself adds the routine as it goes away, whatever closed it, unless
 * that was Escape.
 */
import { Plus } from 'lucide-react'
import { useRef, useState } from 'react'
import { useBusyWhile, useFeatureContext } from '../../core'
import { isComposing } from '../../lib/composition'
import { weekdayName } from '../../lib/dateLabels'
import { Button } from '../../ui/Button'
import { ConfirmDialog } from '../../ui/ConfirmDialog'
import { useEscape } from '../../ui/escapeStack'
import { IconButton } from '../../ui/IconButton'
import { useBeforeGone } from '../../ui/useBeforeGone'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { RoutineChip } from './RoutineChip'
import { buckets, type RoutineBucket, type RoutineDefinition } from './routines'
import type { RoutineDraft } from './useRoutineChoices'

interface BucketCardProps {
  bucket: RoutineBucket
  isToday: boolean
  draft: RoutineDraft
  /** The card's field for a new routine is open. */
  isAdding: boolean
  setAdding(isAdding: boolean): void
}

/** The routines of one weekday, or of every day. */
export function BucketCard({ bucket, isToday, draft, isAdding, setAdding }: BucketCardProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { routineDefinitions, managedBy, hrViewUserSyncId, deleteRoutineChip } = useFeatureContext()
  // Holds the whole routine, as the question needs its name and the deletion its id. Null means
  // that no question is open.
  const [deleted, setDeleted] = useState<RoutineDefinition | null>(null)
  const addButton = useRef<HTMLButtonElement>(null)
  // The text for an empty card goes by this filtered list, so it can show although the bucket
  // holds routines of somebody else.
  const routines = routineDefinitions[bucket].filter(routine => managedBy(routine, hrViewUserSyncId))
  // "everyday" comes first in buckets, so one is taken off to count within the week: index 1
  // becomes weekday 0.
  const label =
    bucket === 'everyday' ? t('routines.everyDay') : weekdayName(buckets.indexOf(bucket) - 1, 'long', language)

  // The field that had the focus goes away, so the focus returns to the button that opened it.
  // Otherwise keyboard users would lose their place.
  function close() {
    setAdding(false)
    addButton.current?.focus()
  }
  return (
    <section
      aria-label={label}
      className={`rounded-lg border p-2 pl-3 ${isToday || bucket === 'everyday' ? 'border-accent/40 bg-accent-well' : 'bg-ground'}`}
    >
      <div className="flex items-center justify-between">
        <h3 className={`font-semibold ${isToday ? 'text-accent' : ''}`}>{label}</h3>
        <IconButton
          ref={addButton}
          label={t('routines.addRoutine')}
          aria-expanded={isAdding}
          onClick={() => setAdding(!isAdding)}
        >
          <Plus size={18} />
        </IconButton>
      </div>
      <ul className="flex flex-wrap gap-1.5 pr-1">
        {routines.map(routine => (
          <RoutineChip
            key={routine.id}
            isPicked={draft.picked.some(({ id }) => id === routine.id)}
            onPress={() => draft.toggle(routine, bucket)}
            removeLabel={`${t('common.delete')}${t('common.colon')}${routine.name}`}
            onRemove={() => setDeleted(routine)}
          >
            {routine.name}
          </RoutineChip>
        ))}
      </ul>
      {isAdding && <NewRoutine bucket={bucket} onClose={close} />}
      {routines.length === 0 && !isAdding && <p className="pb-1 text-sm text-soft italic">{t('routines.none')}</p>}
      {deleted && (
        <ConfirmDialog
          level={60}
          title={t('routines.deleteTitle')}
          question={t('routines.deleteConfirm', { name: deleted.name })}
          confirmLabel={t('common.delete')}
          cancelLabel={t('common.cancel')}
          onConfirm={() => deleteRoutineChip(bucket, deleted.id)}
          onClose={() => setDeleted(null)}
        />
      )}
    </section>
  )
}

function NewRoutine({ bucket, onClose }: { bucket: RoutineBucket; onClose(): void }) {
  const { t } = useTranslation()
  const { addRoutineChip } = useFeatureContext()
  const [name, setName] = useState('')
  // A ref, as the callback on the way out has to see the change at once, without another drawing.
  const isDropped = useRef(false)
  useBusyWhile(name.trim() !== '')
  useEscape(true, () => {
    // Has to be set before onClose, which takes the field away and thereby leads to the check of
    // this ref.
    isDropped.current = true
    onClose()
  })

  // Every way out but Escape keeps the name.
  useBeforeGone(() => {
    if (isDropped.current || !name.trim()) return
    // Should the field still be there afterwards, it is empty, so the same name isn't added twice.
    setName('')
    addRoutineChip(bucket, name.trim())
  })
  return (
    <form
      className="flex gap-1.5 py-1.5 pr-1"
      onSubmit={event => {
        // Without this, the browser would send the form and load the page anew.
        event.preventDefault()
        // Closing is enough, as the name is added on the way out. Adding it here as well would
        // give two routines. With a blank name, the field stays open.
        if (name.trim()) onClose()
      }}
    >
      <input
        aria-label={t('routines.addRoutine')}
        placeholder={t('routines.namePlaceholder')}
        // biome-ignore lint/a11y/noAutofocus: the button that opened it asks for the name
        autoFocus
        enterKeyHint="done"
        value={name}
        onChange={event => setName(event.target.value)}
        onKeyDown={event => {
          // This Enter only ends the composition.
          if (event.key === 'Enter' && isComposing(event.nativeEvent)) event.preventDefault()
        }}
        className="min-h-touch min-w-0 grow field-frame px-3"
      />
      <Button type="submit" look="primary" className="px-3">
        {t('common.add')}
      </Button>
    </form>
  )
}
