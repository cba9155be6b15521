/*
 * Stacks the month's heading, plan list and summary, telling each its kind, `month`.
 */
import { PeriodHead } from '../plans/PeriodHead'
import { PeriodSummary } from '../plans/PeriodSummary'
import { PlanList } from '../plans/PlanList'

export const MonthPage = () => (
  <>
    <PeriodHead kind="month" />
    <PlanList kind="month" />
    <PeriodSummary kind="month" />
  </>
)
