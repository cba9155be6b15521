/*
 * Shows the year's heading above three tabs: goals with their summary, habits, and journals. The
 * open tab is held by `useCalm`, and its value picks the content from a fixed table.
 */
import type { ReactNode } from 'react'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { YearJournals } from '../diary/YearJournals'
import { YearHabits } from '../habits/YearHabits'
import { PeriodHead } from '../plans/PeriodHead'
import { PeriodSummary } from '../plans/PeriodSummary'
import { PlanList } from '../plans/PlanList'
import type { YearTab } from '../screen'
import { useCalm } from '../useCalm'

const tabs: { value: YearTab; label: string }[] = [
  { value: 'plans', label: '年度目标' },
  { value: 'habits', label: '习惯' },
  { value: 'journals', label: '随想日记' },
]

/**
 * The elements are made once, at load, but only the chosen one is mounted. Being a full `Record`,
 * the table fails to compile if a tab lacks content.
 */
const contents: Record<YearTab, ReactNode> = {
  plans: (
    <>
      <PlanList kind="year" />
      <PeriodSummary kind="year" />
    </>
  ),
  habits: <YearHabits />,
  journals: <YearJournals />,
}

export function YearPage() {
  const { yearTab, setYearTab } = useCalm()
  return (
    <>
      <PeriodHead kind="year" />
      <ChoiceBar label="年度内容" choices={tabs} value={yearTab} onChange={setYearTab} look="tabs" />
      {contents[yearTab]}
    </>
  )
}
