import { useEffect } from 'react'
import { addDeepLinkRoutes, useCommands } from '../core'
import type { TaskId } from '../tasks'
import { type FocusInput, useFocusMode } from './focus/useFocusMode'
import { usePhoneTimer } from './focus/usePhoneTimer'
import { type ProjectSessionInput, useProjectSession } from './sessions/useProjectSession'

/** Focus mode and the sessions of projects. One of them has the whole screen; a timer that runs never gives way. */
export function useFocusScreens(planner: FocusInput & ProjectSessionInput) {
  const { openFocusMode, ...focus } = useFocusMode(planner)
  const { openProjectSession, ...session } = useProjectSession(planner)

  /** Closes a screen whose timer does not run. */
  function makeRoom(): boolean {
    if (focus.focusClock.now() || session.hzClock.now()) return false
    if (focus.focusPage) focus.exitFocusMode(false)
    if (session.hzSession) session.exitHyperZelvoMode()
    return true
  }

  const commands = useCommands({
    /** With one more of today's tasks, if it is named. */
    enterFocusMode(taskId?: string) {
      if (makeRoom()) openFocusMode(taskId)
    },
    enterHyperZelvoMode(projectId: string, date: string) {
      if (makeRoom()) openProjectSession(projectId, date)
    },
    /** From beside the screen that is open: the last task of a session ends it all the same. */
    completeOverSession(id: TaskId) {
      if (session.hzClock.now()) session.hzCompleteTask(id)
      else focus.focusCompleteTask(id)
    },
  })

  const isSessionOn = session.hzClock.timer !== null
  const phone = useCommands({
    setRunning: (isRunning: boolean) => (isSessionOn ? session.hzClock : focus.focusClock).setRunning(isRunning),
    stop: () => (isSessionOn ? session.exitHyperZelvoMode() : focus.exitFocusMode(false)),
  })
  usePhoneTimer(session.hzClock.timer ?? focus.focusClock.timer, phone)
  const { enterFocusMode } = commands
  useEffect(() => addDeepLinkRoutes({ startFocus: ({ id }) => enterFocusMode(id) }), [enterFocusMode])

  return { ...focus, ...session, ...commands }
}
