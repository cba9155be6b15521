/*
 * Lays out the look back at one day: what was worked on, what was not started, and how much still
 * waits for a decision. The lists are derived from the model and the tasks on each render; the
 * only state is the map of outcomes, keyed by "entry:" or "task:" and an id. A row acts through
 * the shared carry actions and reports through setOutcome, and that lets a task which has left the
 * day keep its row.
 */
import { CircleAlert, CircleCheck } from 'lucide-react'
import { useId, useState } from 'react'
import { useAppContext, useFeatureContext, useWatched } from '../../core'
import type { Task } from '../../tasks'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useTranslation } from '../../ui/useTranslation'
import type { RuzaDayModel } from '../dayModel'
import { LedgerLoading } from '../LedgerStatus'
import { CheckDoCarryRow } from './CheckDoCarryRow'
import { CheckEntryCard } from './CheckEntryCard'
import { CheckPlanCarryRow } from './CheckPlanCarryRow'
import type { CarryOutcome } from './NextStepControls'
import {
  compareNotStarted,
  followUpAction,
  groupCheckEntries,
  type NotStartedItem,
  notStartedItems,
  pendingFollowUps,
} from './nextSteps'
import { useCheckCarryActions } from './useCheckCarryActions'
import { useCheckTexts } from './useCheckTexts'

export interface RuzaCheckJournalProps {
  model: RuzaDayModel
  date: string
  onOpenNotes?(task: Task): void
  /** Called before a task's form opens. */
  beforeForm?(): void
}

/** One day, task by task: what was planned, what was done, and what comes next. */
export const RuzaCheckJournal = (props: RuzaCheckJournalProps) =>
  useFeatureContext().ruzaLoaded ? <Journal {...props} /> : <LedgerLoading failure="ruza.check.unavailable" />

interface Told {
  outcome: CarryOutcome
  /** The undo step of the change. */
  step?: object
  /** A task that was never started has left the day by its change. */
  item?: NotStartedItem
}

/** What the rows tell of the steps chosen since the journal was opened. Of tasks never started, the last one only. */
function useOutcomes() {
  const { newestUndoStep, performUndo } = useAppContext()
  // Watched, so that the rows render again and drop their undo button once another change is the
  // newest.
  const newestStep = useWatched(newestUndoStep)
  const [told, setTold] = useState<ReadonlyMap<string, Told>>(new Map())
  return {
    departed: [...told.values()].flatMap(({ item }) => item ?? []),
    rowOf(id: string, item?: NotStartedItem) {
      const { outcome, step } = told.get(id) ?? {}
      return {
        outcome,
        setOutcome(outcome: CarryOutcome) {
          const isDone = outcome.kind !== 'clash'
          // Must run right after the change, because whatever undo step is newest now is taken for
          // the row's own; newestStep still holds the value of the last render. A clash changed
          // nothing, so it keeps neither a step to undo nor an item to go on showing.
          const change: Told = isDone ? { outcome, item, step: newestUndoStep.now() } : { outcome }
          // Only an outcome with an item pushes out others with one: once "task:b" is done, the
          // line of "task:a" goes, while those under "entry:" stay, as they carry no item.
          setTold(all => new Map([...all].filter(([, other]) => !(change.item && other.item))).set(id, change))
        },
        onUndo:
          step && step === newestStep
            ? () => {
                // performUndo isn't told which step to take back, so this handler exists only
                // while the row's step is the newest. Forgetting the outcome then lets the row
                // begin anew.
                performUndo()
                setTold(all => new Map([...all].filter(([other]) => other !== id)))
              }
            : undefined,
      }
    },
  }
}

function Journal({ model, date, onOpenNotes, beforeForm }: RuzaCheckJournalProps) {
  const { t } = useTranslation()
  const { today, getTasksForDate } = useAppContext()
  const texts = useCheckTexts(date)
  const carry = useCheckCarryActions(beforeForm)
  const { departed, rowOf } = useOutcomes()
  const notStartedId = useId()

  const day = { date, today }
  const entries = groupCheckEntries(model)
  // Needs the entries first: a task that has one counts as worked on and isn't listed a second
  // time.
  const notStarted = notStartedItems(model, { ...day, entries, dayTasks: getTasksForDate(date, false) })
  const pending = pendingFollowUps(model, { ...day, entries, notStarted })
  // With unreadable records, an empty list doesn't prove that nothing was done, so the line about
  // no records is held back and the cards are told not to compare.
  const isWhole = model.invalidRecordCount === 0
  // A task carried to another day is gone from notStarted and is shown from its remembered item.
  // Should it come back, say by an undo, that copy is dropped, so no id appears twice. Sorting
  // both together keeps a departed row in its old place.
  const hasLeft = ({ id }: NotStartedItem) => !notStarted.some(item => item.id === id)
  const rows = [...notStarted, ...departed.filter(hasLeft)].sort(compareNotStarted)

  return (
    <div className="grid gap-4" {...useKeptFocus<HTMLDivElement>()}>
      {pending !== null && <PendingLine count={pending} />}
      {!isWhole && <p role="status">{t('ruza.check.invalid')}</p>}
      {entries.length === 0 && isWhole && <p className="text-soft">{t('ruza.check.noRecords')}</p>}
      {entries.length > 0 && (
        <ul className="grid gap-3">
          {entries.map(entry => (
            <CheckEntryCard key={entry.id} entry={entry} texts={texts} isCompared={isWhole} onOpenNotes={onOpenNotes}>
              <CheckDoCarryRow
                step={followUpAction(entry, day)}
                carry={carry}
                texts={texts}
                {...rowOf(`entry:${entry.id}`)}
              />
            </CheckEntryCard>
          ))}
        </ul>
      )}
      {rows.length > 0 && (
        <section className="grid gap-3">
          <h3 id={notStartedId} tabIndex={-1} className="text-soft">
            {t('ruza.check.notStarted')}
          </h3>
          <ul aria-labelledby={notStartedId} className="grid gap-3">
            {rows.map(item => (
              <CheckPlanCarryRow
                key={item.id}
                item={item}
                hasLeft={hasLeft(item)}
                carry={carry}
                texts={texts}
                {...rowOf(`task:${item.id}`, item)}
              />
            ))}
          </ul>
        </section>
      )}
    </div>
  )
}

/**
 * Zero means that all is handled and gets the green line. Null, for a day with nothing to decide,
 * doesn't reach this component, since Journal leaves it out.
 */
function PendingLine({ count }: { count: number }) {
  const { t } = useTranslation()
  const Icon = count ? CircleAlert : CircleCheck
  return (
    <p role="status" className={`flex items-start gap-2 font-medium ${count ? 'text-gold' : 'text-green'}`}>
      <Icon size={18} className="mt-1 shrink-0" />
      {count ? t('ruza.check.pending', { count }) : t('ruza.check.allHandled')}
    </p>
  )
}
