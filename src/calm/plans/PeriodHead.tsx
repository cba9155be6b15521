/*
 * Heads the year and month pages with a caption, a title and a stepper. The period is derived from
 * the selected day, so stepping moves that day by months instead of keeping a period of its own.
 */
import { PageHead } from '../controls/PageHead'
import { Stepper } from '../controls/Stepper'
import type { PlanKind } from '../dayLists'
import { useCalm } from '../useCalm'
import { useCalmDay } from '../useCalmDay'
import { periodOf } from './planChanges'

/** The top of the year and the month page, with the way to the next one. */
export function PeriodHead({ kind }: { kind: PlanKind }) {
  const { selectedDay } = useCalm()
  const { shiftMonths } = useCalmDay()
  const period = periodOf(kind, selectedDay)
  // For "2025-03" the title takes 3, without the leading zero. A step of -1 shifts by 12 months
  // for a year, by 1 for a month.
  const [caption, title, months] =
    kind === 'year'
      ? ['A LITTLE FURTHER', `${period} 年的方向`, 12]
      : ['ONE MONTH AT A TIME', `${Number(period.slice(5))} 月，做点什么。`, 1]
  return (
    <PageHead caption={caption} title={title} line="大目标分小一点，慢慢变成每天的行动。">
      <Stepper backLabel="上一个周期" nextLabel="下一个周期" onStep={direction => shiftMonths(direction * months)}>
        <span className="text-sm font-medium tabular-nums">{period}</span>
      </Stepper>
    </PageHead>
  )
}
