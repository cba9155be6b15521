import { useMemo } from 'react'
import { useCommands, useSharedState } from '../../core'
import type { Project } from '../../goals'
import type { ListAccess, TaskId, VisibilityTest } from '../../tasks'
import type { AiConfig } from '../aiConfig'
import { useQuestion } from '../useQuestion'
import { type SchedulingFeature, tasksToSchedule } from './schedulableTasks'
import type { FrameDays } from './scheduleSlots'

interface SchedulingInput extends FrameDays, Pick<ListAccess, 'listsNow'> {
  isVisibleForUser: VisibilityTest
  goalsProjectsEnabled: boolean
  projects: Project[]
  aiConfigNow(): AiConfig
}

/** One and the same, so that a question alone doesn't draw the whole planner. */
const none: TaskId[] = []

/** Times that a model proposes for tasks, until the user has taken or refused them. Also while no screen shows them. */
export function useScheduling(input: SchedulingInput) {
  const smartScheduling = useSchedule('smartScheduling', input)
  const aiReschedule = useSchedule('aiReschedule', input)
  const [showRescheduleModal, setShowRescheduleModal] = useSharedState(false)
  const [framesModalTab, setFramesModalTab] = useSharedState<'frames' | 'schedule'>('frames')
  return {
    schedules: useMemo(() => ({ smartScheduling, aiReschedule }), [smartScheduling, aiReschedule]),
    showRescheduleModal,
    setShowRescheduleModal,
    /** Of the time frames' dialog or page. */
    framesModalTab,
    setFramesModalTab,
    ...useCommands({
      /** With yesterday's proposal, nobody would begin. */
      openReschedule() {
        aiReschedule.cancel()
        setShowRescheduleModal(true)
      },
    }),
  }
}

function useSchedule(feature: SchedulingFeature, input: SchedulingInput) {
  const [declined, setDeclined] = useSharedState(none)
  const { question, ask, forget } = useQuestion(async () => {
    const { askForSchedule } = await import('./askForSchedule')
    const tasks = tasksToSchedule(feature, { ...input, ...input.listsNow() })
    return askForSchedule(feature, tasks, input, input.aiConfigNow())
  })
  const commands = useCommands({
    run() {
      forget()
      setDeclined(none)
      return ask()
    },
    cancel: forget,
    toggle: (id: TaskId) => setDeclined(ids => (ids.includes(id) ? ids.filter(other => other !== id) : [...ids, id])),
  })
  return useMemo(() => ({ question, declined, ...commands }), [question, declined, commands])
}
