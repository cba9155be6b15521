/*
 * Switches between the list of a user's habits and the form for one of them, depending on the
 * edited habit that the parent holds. The list takes its habits from the feature context and sends
 * changes through useHabitEdits. While there is room it also offers a new habit and, where a phone
 * bridge exists, habits fed by health data. Archived habits follow at the end, where they can be
 * restored or deleted.
 */
import { Flame, Footprints, Moon, Plus, Target } from 'lucide-react'
import { useFeatureContext } from '../../core'
import { useRowDrag } from '../../editing'
import { isIosShell, phoneBridge } from '../../platform/bridges'
import { Button } from '../../ui/Button'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useOpenerFocus } from '../../ui/useOpenerFocus'
import { useTranslation } from '../../ui/useTranslation'
import { HouseholdBar, useLookEnd } from '../HouseholdBar'
import { emptyHabit, HabitForm } from './HabitForm'
import { HabitListRow } from './HabitListRow'
import { habitIconMap } from './habitIcons'
import type { HabitFields } from './habits'
import { type HealthKind, healthHabit, healthKindOf, healthPlatform } from './healthImport'
import { habitColor } from './ringLook'
import { useHabitEdits } from './useHabitEdits'

/**
 * Counts managedHabits alone. At 8 the add button and the health cards disappear, while the
 * existing habits can still be edited.
 */
const maxHabits = 8

interface HabitManagerProps {
  /** The habit whose form is open. */
  edited: HabitFields | null
  /**
   * A habit with an id opens it for editing, emptyHabit starts a new one, and null returns to the
   * list.
   */
  onEdit(habit: HabitFields | null): void
}

/** All habits of a user, or the form of one. */
export function HabitManager({ edited, onEdit }: HabitManagerProps) {
  useLookEnd()
  return (
    <div {...useOpenerFocus(edited !== null)}>
      {edited ? <HabitForm habit={edited} onClose={() => onEdit(null)} /> : <HabitList onEdit={onEdit} />}
    </div>
  )
}

function HabitList({ onEdit }: Pick<HabitManagerProps, 'onEdit'>) {
  const { t } = useTranslation()
  // managedHabits fills the list and counts towards the maximum; habits serves here only to find
  // out whether one without an owner exists.
  const { habits, managedHabits, hasOwner, claimUnownedHabits } = useFeatureContext()
  const edits = useHabitEdits()
  // Dragging gets the same edits.move that the arrows of a row call, so both reorder alike.
  const drag = useRowDrag(edits.move)
  const hasRoom = managedHabits.length < maxHabits
  // useKeptFocus is given [data-add], the attribute of the add button below, so the two must be
  // renamed together.
  return (
    <div className="grid grid-cols-1 gap-3" {...useKeptFocus<HTMLDivElement>('[data-add]')}>
      <HouseholdBar
        label={t('habit.habitsFor')}
        hint={t('habit.unassignedHint')}
        claimLabel={t('habit.claim')}
        hasUnowned={habits.some(habit => !hasOwner(habit))}
        onClaim={claimUnownedHabits}
      />
      {managedHabits.length === 0 && (
        <div className="grid justify-items-center gap-1 py-6 text-center">
          <Flame size={36} className="mb-2 text-soft" />
          <p className="font-semibold">{t('habit.noHabitsTitle')}</p>
          <p className="max-w-xs text-balance text-soft">{t('habit.purpose')}</p>
        </div>
      )}
      <ul className="grid grid-cols-1 gap-2 empty:hidden">
        {managedHabits.map((habit, place) => (
          <HabitListRow
            key={habit.id}
            habit={habit}
            place={place}
            isLast={place === managedHabits.length - 1}
            drag={drag}
            edits={edits}
            onEdit={() => onEdit(habit)}
          />
        ))}
      </ul>
      {hasRoom && (
        <Button data-add look={managedHabits.length === 0 ? 'primary' : 'plain'} onClick={() => onEdit(emptyHabit)}>
          <Plus size={18} />
          {t('habit.addHabit')}
        </Button>
      )}
      {hasRoom && phoneBridge() && (
        <>
          <HealthCard kind="steps" />
          <HealthCard kind="sleep" />
        </>
      )}
      <ArchivedHabits />
    </div>
  )
}

/**
 * The unit also decides when a card is no longer needed, so it must match the unit that
 * healthHabit gives, or the card would stay after adding.
 */
const cards = {
  steps: { Icon: Footprints, title: 'habit.trackStepsTitle', unit: 'steps' },
  sleep: { Icon: Moon, title: 'habit.trackSleepTitle', unit: 'min' },
} as const

/** Offers a habit that the phone counts by itself. */
function HealthCard({ kind }: { kind: HealthKind }) {
  const { t } = useTranslation()
  const { managedHabits, healthPerms } = useFeatureContext()
  const edits = useHabitEdits()
  const { Icon, title, unit } = cards[kind]
  // Both kind and unit must match: a sleep habit counted in another unit than min leaves the sleep
  // card in place.
  if (managedHabits.some(habit => healthKindOf(habit) === kind && habit.unit === unit)) return null
  const { source, provider } = healthPlatform(isIosShell())
  // A permission that is not known yet counts as not granted: the button to add stays disabled and
  // the one to ask shows.
  const isGranted = healthPerms[kind] === true
  const ask = () => {
    // The optional calls cover a missing bridge or method; the catch covers a call that throws.
    try {
      phoneBridge()?.requestHealthPermission?.()
    } catch {
      // The phone has no health data: the card stays as it is.
    }
  }
  const add = () => {
    const habit = healthHabit(kind, source)
    // Without an id it is saved as a new habit. Nothing was typed, so the whole habit stands for
    // both the form and its changes.
    edits.save(undefined, habit, habit)
  }
  return (
    <section className="flex flex-wrap items-center gap-3 rounded-lg bg-well p-3">
      <Icon size={22} className="text-soft" />
      <div className="min-w-44 grow basis-0">
        <h3 className="font-medium">{t(title)}</h3>
        <p className="text-sm text-soft">{t('habit.trackHealthHint', { provider })}</p>
      </div>
      <div className="ml-auto flex gap-2">
        {!isGranted && <Button onClick={ask}>{t('common.continue')}</Button>}
        <Button look="primary" disabled={!isGranted} onClick={add}>
          {t('common.add')}
        </Button>
      </div>
    </section>
  )
}

function ArchivedHabits() {
  const { t } = useTranslation()
  const { habits, managedBy, hrViewUserSyncId, deleteHabit } = useFeatureContext()
  const { restore } = useHabitEdits()
  // managedBy keeps the archived habits to those that belong to the viewed user.
  const archived = habits.filter(habit => habit.archived && managedBy(habit, hrViewUserSyncId))
  if (archived.length === 0) return null
  // A tabIndex of -1 lets code focus the heading without making it a stop for the Tab key; its id
  // names the list for screen readers.
  return (
    <section className="mt-2">
      <h3 id="archived-habits" tabIndex={-1} className="text-sm font-semibold text-soft">
        {t('habit.archived')}
      </h3>
      <ul aria-labelledby="archived-habits" className="ruled">
        {archived.map(habit => {
          const Icon = habitIconMap[habit.icon] ?? Target
          return (
            <li key={habit.id} data-row className="flex flex-wrap items-center gap-x-3">
              <Icon size={18} className="shrink-0" style={{ color: habitColor(habit) }} />
              <span className="min-w-32 grow basis-0 wrap-anywhere">{habit.name}</span>
              <span className="ml-auto flex">
                <Button
                  look="text"
                  aria-label={`${t('common.restore')}${t('common.colon')}${habit.name}`}
                  onClick={() => restore(habit.id)}
                >
                  {t('common.restore')}
                </Button>
                <Button
                  look="danger"
                  aria-label={`${t('common.delete')}${t('common.colon')}${habit.name}`}
                  onClick={() => deleteHabit(habit.id)}
                >
                  {t('common.delete')}
                </Button>
              </span>
            </li>
          )
        })}
      </ul>
    </section>
  )
}
