/*
 * Runs a project's focus session from its settings page through the timer to the completed page,
 * and writes the result into the project's config. Commands read the shared state through `now()`,
 * so they see changes made a moment before, while the returned lists follow the render. While a
 * timer exists, the session is noted at intervals, and after a reload it is taken up again from
 * that note, paused on the question whether to leave. Leaving stops the timer, clears the session
 * and ends the undisturbed mode, in that order.
 */
import { useEffect, useMemo, useState } from 'react'
import { type SharedSetter, useCommands, useSharedState } from '../../core'
import type { Goal, Project } from '../../goals'
import { type ListAccess, sharedTaskId, type Task, type TaskId, type VisibilityTest } from '../../tasks'
import { goUndisturbed } from '../focus/undisturbed'
import { usePhaseTimer } from '../focus/usePhaseTimer'
import { noteRunning, type ProjectSession, readRunning } from './runningSession'
import { withCompletion, withoutSession, withSessionTime } from './sessionChanges'
import { sessionTasks } from './sessionTasks'
import { newTemplateTasks } from './templateTasks'

/** Where a session's menu was opened. */
interface SessionMenuPlace {
  x: number
  y: number
  projectId: string
  date: string
  isCompleted: boolean
}

export interface ProjectSessionInput extends ListAccess {
  dataLoaded: boolean
  setGoals: SharedSetter<Goal[]>
  setProjects: SharedSetter<Project[]>
  tasks: Task[]
  unscheduledTasks: Task[]
  projects: Project[]
  updateProject(id: string, patch: Partial<Project>): void
  toggleComplete(id: TaskId): void
  isVisibleForUser: VisibilityTest
  meUserSyncId: string | null
  playFocusSound(sound: 'work' | 'break' | 'complete'): void
}

/**
 * After a crash that fires no `pagehide`, the note is about this old at most, and time since it
 * counts as absence.
 */
const noteMs = 5000

/** The focus session of a project: its tasks, a timer, and a record in the project once it is done. */
export function useProjectSession(planner: ProjectSessionInput) {
  const { listsNow, tasks, unscheduledTasks, updateProject, playFocusSound, isVisibleForUser } = planner
  const [hzSession, setSession] = useSharedState<ProjectSession | null>(null)
  const [hzContextMenu, setHzContextMenu] = useSharedState<SessionMenuPlace | null>(null)
  const [hzAdjustModal, setHzAdjustModal] = useSharedState<{ projectId: string; date: string } | null>(null)
  // A holder that stays the same object across renders. Opening or resuming puts the function that
  // ends the undisturbed mode into it; until then, `end` does nothing.
  const [quiet] = useState(() => ({ end: () => {} }))

  const findProject = (id: string | undefined) => planner.setProjects.now().find(project => project.id === id)
  // Without a session this stays null, so a late call can't bring a closed session back.
  const change = (changes: Partial<ProjectSession>) => setSession(session => session && { ...session, ...changes })

  const hzClock = usePhaseTimer({
    playFocusSound,
    onAbsence: pauseSince,
  })

  /** Whoever comes back decides whether that was the end. */
  function pauseSince(since: number) {
    hzClock.pauseSince(since)
    // Moving the start forward by the absence keeps it out of `elapsedSeconds`. Begun at 10:00,
    // left at 10:20 and back at 10:50, the session now starts at 10:30; completed at once, it
    // counts 1200 seconds.
    setSession(session => session && { ...session, page: 'leaving', startedAt: session.startedAt + Date.now() - since })
  }

  // The note goes with the timer, or a reload would take up a session that has ended.
  function stopTimer() {
    hzClock.stop()
    noteRunning(null)
  }

  const tasksNow = (projectId: string) => sessionTasks(projectId, listsNow(), isVisibleForUser)

  // Saves when `next` returns another object. An unknown project, one without a config, or a date
  // that is completed already leads to no update.
  function changeConfig(projectId: string, next: (config: NonNullable<Project['hyperzelvo']>) => object) {
    const config = findProject(projectId)?.hyperzelvo
    const changed = config && next(config)
    if (changed && changed !== config) updateProject(projectId, { hyperzelvo: changed as typeof config })
  }

  const commands = useCommands({
    openProjectSession(projectId: string, date: string) {
      const project = findProject(projectId)
      if (!project) return
      const { tasks, unscheduledTasks } = listsNow()
      // Both lists are searched, so a template task that has since been scheduled still counts as
      // made and isn't added again.
      const lists = { tasks: [...tasks, ...unscheduledTasks], goals: planner.setGoals.now() }
      const idOf = (source: string) => sharedTaskId(source, listsNow())
      const made = newTemplateTasks(project, date, lists, { now: new Date(), idOf })
      if (made.length > 0) planner.changeLists({ unscheduledTasks: [...unscheduledTasks, ...made] })
      setSession({ projectId, date, page: 'settings', startedAt: 0, figures: null })
      quiet.end = goUndisturbed()
    },
    startHyperZelvoTimer() {
      // Starts from the settings page alone, so a second press can't reset `startedAt`.
      if (setSession.now()?.page !== 'settings') return
      change({ page: 'timer', startedAt: Date.now() })
      hzClock.start()
    },
    /** Shows the question whether to leave, or takes it away. */
    askToLeave: (isAsking: boolean) => change({ page: isAsking ? 'leaving' : 'timer' }),
    completeHyperZelvoSession() {
      const session = setSession.now()
      const timer = hzClock.now()
      // Without a timer there is nothing to record: a session still on its settings page can't be
      // completed.
      if (!session || !timer) return
      const listed = tasksNow(session.projectId)
      const figures = {
        tasksCompleted: listed.filter(task => task.completed).length,
        tasksTotal: listed.length,
        elapsedSeconds: Math.round((Date.now() - session.startedAt) / 1000),
        cycleCount: timer.cycleCount,
      }
      // The inverted test picks the project's tasks that this user doesn't see.
      const ofOthers = sessionTasks(session.projectId, listsNow(), task => !isVisibleForUser(task))
      // If others still have open tasks, the session is over for this user alone. With none open,
      // or no known user, `own` is empty and the completion names nobody, which ends it for
      // everyone.
      const own = ofOthers.some(task => !task.completed) && planner.meUserSyncId ? [planner.meUserSyncId] : []
      changeConfig(session.projectId, config =>
        withCompletion(config, session.date, figures, new Date(), { isVisibleForUser, own }),
      )
      playFocusSound('complete')
      stopTimer()
      change({ page: 'completed', figures })
    },
    // Completing leaves the session and the undisturbed mode in place, so that the figures can be
    // shown; both end here.
    exitHyperZelvoMode() {
      if (!setSession.now()) return
      stopTimer()
      setSession(null)
      quiet.end()
    },
    skipHyperZelvoPhase: () => hzClock.skip(true),
    /** With the last open task, the session is done. */
    hzCompleteTask(id: TaskId) {
      // Toggled first, since the lists read next must already contain the change.
      planner.toggleComplete(id)
      const session = setSession.now()
      const listed = session && hzClock.now() ? tasksNow(session.projectId) : []
      // The toggled task must belong to the session and be completed now, so reopening a task or
      // ticking one of another project ends nothing. Ids are compared as strings because they may
      // differ in type.
      const isLast =
        listed.some(task => String(task.id) === String(id) && task.completed) && listed.every(task => task.completed)
      if (isLast) commands.completeHyperZelvoSession()
    },

    saveHZAdjust: (projectId: string, date: string, span: { time: string; duration: number }) =>
      changeConfig(projectId, config => withSessionTime(config, date, span)),
    cancelHZSession: (projectId: string, date: string) =>
      changeConfig(projectId, config => withoutSession(config, date)),
  })

  // Kept apart from `commands`, which are returned: these two serve the effects below.
  const { noteSession, goOn } = useCommands({
    noteSession() {
      const [session, timer] = [setSession.now(), hzClock.now()]
      if (session && timer) noteRunning({ session, timer, lengths: hzClock.setLengths.now(), seenAt: Date.now() })
    },
    /** With the session that a reload or a crash has cut off. */
    goOn() {
      const running = readRunning()
      // A session that is already open wins over the noted one.
      if (!running || setSession.now()) return
      hzClock.setLengths(running.lengths)
      // The timer and the session must both be in place before `pauseSince`, which changes what is
      // there and would leave a null session null.
      hzClock.follow(running.timer)
      setSession(running.session)
      pauseSince(running.seenAt)
      quiet.end = goUndisturbed()
    },
  })
  const { dataLoaded } = planner
  useEffect(() => {
    // Waits for the data: before the projects are there, a resumed session would look as if its
    // project had been deleted, and be closed.
    if (dataLoaded) goOn()
  }, [dataLoaded, goOn])
  const isRunning = hzClock.timer !== null
  // Depends on whether a timer exists, not on its state, so the interval isn't set up anew with
  // each change of phase. The first note is taken at once, and `pagehide` adds a last one.
  useEffect(() => {
    if (!isRunning) return
    noteSession()
    const timer = setInterval(noteSession, noteMs)
    window.addEventListener('pagehide', noteSession)
    return () => {
      clearInterval(timer)
      window.removeEventListener('pagehide', noteSession)
    }
  }, [isRunning, noteSession])

  const projectId = hzSession?.projectId
  const { exitHyperZelvoMode } = commands
  // Deleted meanwhile, it has no screen to be left by.
  const isLost = hzSession !== null && !planner.projects.some(({ id }) => id === projectId)
  // Leaving through the command also stops the timer and wipes the note, so the session doesn't
  // return on reload.
  useEffect(() => {
    if (isLost) exitHyperZelvoMode()
  }, [isLost, exitHyperZelvoMode])

  return {
    hzSession,
    hzClock,
    hzTasks: useMemo(
      () => (projectId ? sessionTasks(projectId, { tasks, unscheduledTasks }, isVisibleForUser) : []),
      [projectId, tasks, unscheduledTasks, isVisibleForUser],
    ),
    hzContextMenu,
    setHzContextMenu,
    hzAdjustModal,
    setHzAdjustModal,
    ...commands,
  }
}
