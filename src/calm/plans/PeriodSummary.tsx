/*
 * Lets the user write a note for a year or month and saves it at every change. Text that the store
 * refuses is kept as unsaved and shown in place of the stored note. The review button builds a
 * text from the records and sends it through the same `save`, so it meets the same fallback.
 */
import { useFeatureContext, useUnsentText } from '../../core'
import { Button } from '../../ui/Button'
import { Panel } from '../controls/Panel'
import { TextArea } from '../controls/TextArea'
import type { PlanKind } from '../dayLists'
import { focusMinutesIn } from '../focus/focusLog'
import { useJournalEntries } from '../journal/useJournalEntries'
import { computePeriodStats, periodReviewText } from '../periodFigures'
import { useCalm } from '../useCalm'
import { notSavedText, useStoredState } from '../useStoredState'
import { periodOf, withPeriodNote, withReview } from './planChanges'

/** What the user writes when a year or a month is over, or while it lasts. */
export function PeriodSummary({ kind }: { kind: PlanKind }) {
  const { selectedDay } = useCalm()
  const period = periodOf(kind, selectedDay)
  // The key mounts a new `SummaryOf` for each period, so state of one period is not carried into
  // the next.
  return <SummaryOf key={period} kind={kind} period={period} />
}

function SummaryOf({ kind, period }: { kind: PlanKind; period: string }) {
  const entries = useJournalEntries()
  const { habits, ownedBy, habitLogs, focusLog } = useFeatureContext()
  const { recordedTasksIn, showShellToast } = useCalm()
  const [notes, setNotes] = useStoredState('hush-period-notes', {})
  /** What the store had no room for. Another page or period, such as the new year's, must not take it away. */
  const [unsaved, setUnsaved] = useUnsentText(`summary:${period}`)
  const isUnsaved = unsaved !== ''
  // Unsaved text comes first, as it is newer than the stored note.
  const text = unsaved || (notes[period]?.text ?? '')

  function save(next: string): boolean {
    // The change is applied to the latest notes, not to those of this render, so it does not undo
    // notes written meanwhile.
    const isKept = setNotes(latest => withPeriodNote(latest, period, next, new Date()))
    setUnsaved(isKept ? '' : next)
    return isKept
  }
  function addReview() {
    // Check-ins are counted for the user's own habits only.
    const ownHabits = habits.filter(habit => ownedBy(habit))
    const stats = computePeriodStats(recordedTasksIn(period), ownHabits, habitLogs, entries, period)
    const review = periodReviewText(stats, focusMinutesIn(focusLog, period))
    // The message claims success, so it waits for `save`; otherwise the review stays as unsaved
    // text.
    if (save(withReview(text, review))) showShellToast('已经用真实记录补充了一段回顾，你可以修改。')
  }

  return (
    <Panel
      caption="LOOK BACK, GENTLY"
      title={kind === 'year' ? '年度总结' : '月度总结'}
      end={
        <Button look="text" className="-mr-3 shrink-0 px-3! max-sm:text-sm" onClick={addReview}>
          根据记录补充回顾
        </Button>
      }
    >
      <TextArea
        aria-label="周期总结"
        rows={5}
        maxLength={20_000}
        placeholder="这段时间发生了什么？想留下一点什么？"
        value={text}
        onChange={event => save(event.target.value)}
        className="min-h-36"
      />
      <p role="status" className={`mt-2 text-sm ${isUnsaved ? 'text-red' : 'text-soft'}`}>
        {isUnsaved ? notSavedText : '自动保存 · 回顾根据记录生成，不需要 AI 付费接口。'}
      </p>
    </Panel>
  )
}
