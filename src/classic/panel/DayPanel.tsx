import { NextFrame } from '../../core'
import { TodayAgenda } from '../agenda/TodayAgenda'
import { useClassic } from '../classicForm'
import { EveningReflection, FrameSuggestion, MorningBriefing, RescheduleButton } from './AiCards'
import { GettingStartedCard } from './GettingStartedCard'
import { GoalsDueToday } from './GoalsDueToday'
import { HabitsGoalsPager } from './HabitsGoalsPager'
import { OverdueTasks } from './OverdueTasks'
import { QuickControls } from './QuickControls'
import { RoutineChips } from './RoutineChips'
import { SessionsCard } from './SessionsCard'
import { TomorrowCard } from './TomorrowCard'

/** From the top. Each one knows when it has something to show. */
const blocks = [
  HabitsGoalsPager,
  GoalsDueToday,
  MorningBriefing,
  EveningReflection,
  FrameSuggestion,
  GettingStartedCard,
  RescheduleButton,
  OverdueTasks,
  TodayAgenda,
  SessionsCard,
  TomorrowCard,
  RoutineChips,
]

/** The day at a glance, in the side panel, on a phone's first tab and in the tray window. */
export function DayPanel() {
  const { form } = useClassic()
  const shown = blocks.map((Block, index) => <Block key={index} />)
  const isBesideCalendar = form === 'desktop' || form === 'tablet'
  return (
    <div className="grid grid-cols-1 gap-3 p-3">
      {form !== 'tray' && <QuickControls />}
      {isBesideCalendar ? <NextFrame>{shown}</NextFrame> : shown}
    </div>
  )
}
