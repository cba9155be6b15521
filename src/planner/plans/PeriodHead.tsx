/*
 * Draws the head of a year or month page and moves the shared selected day by a whole period. The
 * period shown is derived from that day, so there is no second state to keep in step.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { IconButton } from '../../ui/IconButton'
import type { PlanKind } from '../dayLists'
import { PageHead } from '../PageHead'
import { periodOf } from '../planChanges'
import { useShell } from '../useShell'
import { useShellDay } from '../useShellDay'

/** The top of the year and the month page, with the way to the next one. */
export function PeriodHead({ kind }: { kind: PlanKind }) {
  const { selectedDay } = useShell()
  const { shiftMonths } = useShellDay()
  const period = periodOf(kind, selectedDay)
  // Both kinds move by months, 12 or 1. The month title relies on a "YYYY-MM" period: for
  // "2025-03", `slice(5)` gives "03" and Number drops the zero, so it reads 3 月.
  const [caption, title, months] =
    kind === 'year'
      ? ['A LITTLE FURTHER', `${period} 年的方向`, 12]
      : ['ONE MONTH AT A TIME', `${Number(period.slice(5))} 月，做点什么。`, 1]
  return (
    <PageHead caption={caption} title={title} line="大目标分小一点，慢慢变成每天的行动。">
      <IconButton label="上一个周期" className="-ml-3" onClick={() => shiftMonths(-months)}>
        <ChevronLeft size={20} />
      </IconButton>
      <span className="min-w-16 text-center font-medium tabular-nums">{period}</span>
      <IconButton label="下一个周期" className="-mr-3" onClick={() => shiftMonths(months)}>
        <ChevronRight size={20} />
      </IconButton>
    </PageHead>
  )
}
