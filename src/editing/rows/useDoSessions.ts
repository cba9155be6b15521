import { useMemo } from 'react'
import { useAppPart } from '../../core'
import type { Task } from '../../tasks'
import type { DoSession } from './pastDo'

/** What was really done for a task on its date. Asked for as text, so that a row hears only of its own Dos. */
export function useDoSessions(task: Task): DoSession[] {
  const text = useAppPart(app => JSON.stringify(app.getDoSessionsForTask(task)))
  return useMemo(() => JSON.parse(text), [text])
}
