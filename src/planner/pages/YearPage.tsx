/*
 * Shows the year's head, a tab bar and the content of the chosen tab. The tab is kept in the
 * shell's state, so other parts of the shell can share it.
 */
import type { ReactNode } from 'react'
import { ChoiceBar } from '../ChoiceBar'
import { PeriodHead } from '../plans/PeriodHead'
import { PeriodSummary } from '../plans/PeriodSummary'
import { PlanList } from '../plans/PlanList'
import type { YearTab } from '../screen'
import { useShell } from '../useShell'
import { YearHabits } from './YearHabits'
import { YearJournals } from './YearJournals'

const tabs: { value: YearTab; label: string }[] = [
  { value: 'plans', label: '年度目标' },
  { value: 'habits', label: '习惯' },
  { value: 'journals', label: '随想日记' },
]

/**
 * These elements are created once, when the module loads, but React mounts only the one that is
 * picked. The Record type makes the compiler ask for content for each tab.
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
  const { yearTab, setYearTab } = useShell()
  return (
    <>
      <PeriodHead kind="year" />
      <ChoiceBar label="年度内容" choices={tabs} value={yearTab} onChange={setYearTab} className="border-b pb-2" />
      {contents[yearTab]}
    </>
  )
}
