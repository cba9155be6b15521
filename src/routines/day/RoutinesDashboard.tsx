/*
 * Lays out the cards of all buckets and today's routines, in one column on the phone or in three
 * around today in the dialog. The draft comes from the parent and goes on to the cards and to
 * TodaysRoutine, so a press in one shows in the other.
 */
import { useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { weekdayOfDate } from '../../lib/civilDate'
import { useTranslation } from '../../ui/useTranslation'
import { HouseholdBar, useLookEnd } from '../HouseholdBar'
import { BucketCard } from './BucketCard'
import { buckets, type RoutineBucket } from './routines'
import { TodaysRoutine } from './TodaysRoutine'
import type { RoutineDraft } from './useRoutineChoices'

interface RoutinesDashboardProps {
  draft: RoutineDraft
  /** In one column, or around today. */
  place: 'dialog' | 'phone'
}

/**
 * The weekdays without "everyday", so that the number from weekdayOfDate is an index into it.
 */
const week = buckets.slice(1)

/** Everything that could be done again and again, and what of it belongs to today. */
export function RoutinesDashboard({ draft, place }: RoutinesDashboardProps) {
  const { t } = useTranslation()
  const { today } = useAppContext()
  useLookEnd()
  const { routineDefinitions, allTodayRoutines, hasOwner, managedBy, hrViewUserSyncId, claimUnownedRoutines } =
    useFeatureContext()
  // One value for all cards: opening the field of one closes that of another.
  const [addingTo, setAddingTo] = useState<RoutineBucket | null>(null)
  const weekday = weekdayOfDate(today) ?? 0
  // Takes in everybody's routines. The offer to claim needs them all, while hasRoutines below
  // counts those managed in the current view.
  const all = buckets.flatMap(bucket => routineDefinitions[bucket])

  const cards = (shown: RoutineBucket[]) => (
    <div className="grid grid-cols-1 content-start gap-3">
      {shown.map(bucket => (
        <BucketCard
          key={bucket}
          bucket={bucket}
          isToday={bucket === week[weekday]}
          draft={draft}
          isAdding={addingTo === bucket}
          setAdding={isAdding => setAddingTo(isAdding ? bucket : null)}
        />
      ))}
    </div>
  )
  const todays = (
    <TodaysRoutine
      draft={draft}
      hasRoutines={all.some(routine => managedBy(routine, hrViewUserSyncId))}
      onAddFirst={() => setAddingTo('everyday')}
    />
  )
  // The phone starts the week with today. For weekday 2, slice(2) gives five days and slice(0, 2)
  // the two before them, so yesterday comes last.
  return (
    <div className="grid grid-cols-1 gap-3">
      <HouseholdBar
        label={t('routines.forOwner')}
        hint={t('routines.unassignedHint')}
        claimLabel={t('routines.claim')}
        hasUnowned={[...all, ...allTodayRoutines].some(routine => !hasOwner(routine))}
        onClaim={claimUnownedRoutines}
      />
      {place === 'phone' ? (
        <>
          {todays}
          {cards(['everyday', ...week.slice(weekday), ...week.slice(0, weekday)])}
        </>
      ) : (
        <div className="grid grid-cols-1 gap-3 desk:grid-cols-3">
          {cards(['everyday', 'monday', 'tuesday', 'wednesday'])}
          {todays}
          {cards(['thursday', 'friday', 'saturday', 'sunday'])}
        </div>
      )}
    </div>
  )
}
