import type { TFunction } from 'i18next'
import { useEffect, useState } from 'react'
import { isNativeShell, phoneBridge } from '../platform/bridges'
import { phoneSchedule, type SchedulePlanner } from './phoneSchedule'

export interface PhoneSchedulePlanner extends SchedulePlanner {
  dataLoaded: boolean
  today: string
  language: string
  t: TFunction
}

/** The clock is not among it. */
const scheduledNames = [
  'today',
  'language',
  'tasks',
  'recurringTasks',
  'unscheduledTasks',
  'projects',
  'goalsProjectsEnabled',
  'isVisibleForUser',
  'reminderSettings',
] as const satisfies (keyof PhoneSchedulePlanner)[]

/** Tells a phone's shell of every change of the plan that changes a reminder. */
export function usePhoneSchedule(planner: PhoneSchedulePlanner): void {
  const isActive = planner.dataLoaded && isNativeShell()
  const [sent] = useState({ text: '' })
  useEffect(() => {
    if (!isActive) return
    // The page shows a change before the shell hears of it.
    const timer = setTimeout(() => {
      const text = JSON.stringify(phoneSchedule(planner, new Date(), planner.t))
      if (text === sent.text) return
      phoneBridge()?.syncReminders?.(text)
      sent.text = text
    })
    return () => clearTimeout(timer)
    // On a journey, the same times of the day are other moments.
  }, [isActive, sent, new Date().getTimezoneOffset(), ...scheduledNames.map(name => planner[name])])
}
