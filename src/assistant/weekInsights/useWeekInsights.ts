import type { AiConfig } from '../aiConfig'
import type { WeekStatistics } from '../prompts/weeklySummary'
import { useQuestion } from '../useQuestion'

/** What a model says of the week: kept while the review is closed, until the user has it asked again. */
export function useWeekInsights({ aiConfigNow }: { aiConfigNow(): AiConfig }) {
  const { question, ask, forget } = useQuestion(async (week: WeekStatistics) => {
    const { askForSummary } = await import('./askForSummary')
    return askForSummary(week, aiConfigNow())
  })
  return { weekInsights: question, generateWeeklyAISummary: ask, forgetWeekInsights: forget }
}
