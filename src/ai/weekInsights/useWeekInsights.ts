import { nextFrame } from '../../platform/pageTime'
import type { AiConfig } from '../aiConfig'
import type { WeekStatistics } from '../prompts/weeklySummary'
import { useQuestion } from '../useQuestion'

/** What a model says of the week. The review forgets it as it closes; what comes after that is there the next time. */
export function useWeekInsights({ aiConfigNow }: { aiConfigNow(): AiConfig }) {
  const { question, ask, forget } = useQuestion(async (weekNow: () => WeekStatistics) => {
    // The press is answered first: only the model reads these figures.
    const [{ askForSummary }] = await Promise.all([import('./askForSummary'), nextFrame()])
    return askForSummary(weekNow(), aiConfigNow())
  })
  return { weekInsights: question, generateWeeklyAISummary: ask, forgetWeekInsights: forget }
}
