/*
 * Leads a focus session from the settings page through the timer to the statistics, and keeps
 * tasks and log up to date on the way. Starting creates the session; each phase that ends moves
 * its minutes into the session's credits; write() adds the phase at hand and replaces what was
 * written before; leave() writes a last time and keeps the result for the statistics. Event code
 * reads state through now(), because several steps of one event build on each other before
 * anything is drawn again. Only the window that counts writes; the others show what it tells them.
 */
import { useEffect, useMemo, useState } from 'react'
import { fromEvent, type OnboardingStep, type SharedSetter, useCommands, useSharedState } from '../../core'
import { minuteOfDay, toDateKey } from '../../lib/civilDate'
import { playHaptic } from '../../platform/haptics'
import { type ListAccess, presentId, type Task, type TaskId, type TaskLists } from '../../tasks'
import { focusBlockAt, isBlockDone, isFocusTime, openTasks, tasksOfBlock } from './focusBlock'
import {
  keepersIn,
  type SessionShare,
  type SessionStart,
  type TaskMinutes,
  withFocusMinutes,
  withFocusSession,
  withWork,
} from './focusCredits'
import { type PhaseLengths, type PhaseTimer, usualLengths, workedMinutes } from './phaseTimer'
import { goUndisturbed } from './undisturbed'
import type { FocusLog } from './useFocusLog'
import { useFocusWindows } from './useFocusWindows'
import { usePhaseTimer } from './usePhaseTimer'

/** From the start of the timer to the end of work, pauses and breaks included. */
interface FocusSession {
  /**
   * Milliseconds, for durations and to tell one session from another. The log goes by `begun`
   * instead.
   */
  startedAt: number
  begun: SessionStart
  /**
   * Keeps ticks that were undone later; countDone leaves those out.
   */
  ticked: TaskId[]
  /** What was open when the present phase began. */
  openBefore: TaskId[]
  /** What the work phases that have ended give to each task. */
  credits: TaskMinutes
  /** What tasks and log already hold of this session. */
  written: { credits: TaskMinutes; share: SessionShare | null }
}

/** What windows have to know of each other. */
interface RunningFocus {
  /**
   * The whole object is posted to other windows, so it may hold only what can be cloned, such as
   * plain data and maps, but no functions.
   */
  session: FocusSession
  timer: PhaseTimer
  lengths: PhaseLengths
  blockIds: TaskId[]
}

/** What the statistics tell, and what they count. */
interface EndedSession {
  session: FocusSession
  share: SessionShare
}

const nothingDone = { minutes: 0, cycleCount: 0, taskCount: 0 }
const noCredits: TaskMinutes = new Map()

export interface FocusInput extends ListAccess, Pick<TaskLists, 'tasks' | 'unscheduledTasks' | 'recurringTasks'> {
  setFocusLog: SharedSetter<FocusLog>
  getTasksForDate(date: string): Task[]
  currentTime: Date
  completeById(id: TaskId): void
  playFocusSound(sound: 'work' | 'break' | 'complete'): void
  markOnboardingStep(step: OnboardingStep): void
}

/**
 * Time to see the last tick before the statistics take the place of the timer.
 */
const lastTickSeenMs = 500
/** A phase that has ended this long ago without news: the window that counted was ended without a word. */
const silenceMs = 10_000

/** One block of tasks, a timer, and nothing else on the screen. */
export function useFocusMode(planner: FocusInput) {
  const { tasks, unscheduledTasks, recurringTasks, getTasksForDate, currentTime, playFocusSound } = planner
  const { listsNow, changeLists, setFocusLog } = planner
  const [focusPage, setFocusPage] = useSharedState<'settings' | 'timer' | 'stats' | null>(null)
  const [blockIds, setBlockIds] = useSharedState<TaskId[]>([])
  const [ended, setEnded] = useSharedState<EndedSession | null>(null)
  const [session, setSession] = useSharedState<FocusSession | null>(null)
  // A box that stays the same between renders. Its function undoes what goUndisturbed did, and
  // does nothing until focus mode is first opened.
  const [quiet] = useState(() => ({ end: () => {} }))

  // For events. What is drawn uses focusBlockTasks, which follows the rendered lists.
  const blockNow = () => tasksOfBlock(setBlockIds.now(), listsNow())

  const openIds = () => openTasks(blockNow()).map(({ id }) => id)
  // Tasks that cannot keep minutes are taken out before sharing, so they take no part of them: of
  // 25 minutes for two open tasks, one of which cannot keep any, the other gets all 25.
  function withMinutes(credits: TaskMinutes, minutes: number, open: TaskId[], openBefore: TaskId[]): TaskMinutes {
    const { tasks } = listsNow()
    return withWork(credits, minutes, keepersIn(tasks, open), keepersIn(tasks, openBefore))
  }
  /** Without those that undo has opened again. */
  const countDone = ({ ticked }: FocusSession, open = openIds()) =>
    [...new Set(ticked.map(presentId))].filter(id => !open.includes(id)).length

  // These handlers use `windows`, which is declared further down, so none may run before this
  // render has got there.
  const clock = usePhaseTimer({
    playFocusSound,
    isFollowing({ endsAt }) {
      if (!windows.elsewhereNow()) return false
      // A paused timer has no end, so its silence proves nothing. A phase due at 12:00:00 is taken
      // over after 12:00:10 at the earliest. Taking over is asynchronous, so this call still
      // answers that the window follows.
      if (endsAt !== null && Date.now() > endsAt + silenceMs) windows.goOn().then(clock.catchUp)
      return true
    },
    onPhasesEnded(ended) {
      // In order, since each phase sets openBefore for the next. The write comes after, as it adds
      // only the phase at hand to the credits.
      for (const phase of ended) creditPhase(phase)
      write(Date.now())
    },
    // Written up to the moment when the absence began, so that the gap does not count as work.
    onAbsence: since => leave(true, since),
  })

  const { timer, lengths } = clock
  const runningOf = (present: { [Name in keyof RunningFocus]: RunningFocus[Name] | null }) =>
    present.session && present.timer ? (present as RunningFocus) : null
  // Kept by useMemo so that other windows are told only when one of the parts has changed.
  const windows = useFocusWindows({
    running: useMemo(() => runningOf({ session, timer, lengths, blockIds }), [session, timer, lengths, blockIds]),
    runningNow: () =>
      runningOf({
        session: setSession.now(),
        timer: clock.now(),
        lengths: clock.setLengths.now(),
        blockIds: setBlockIds.now(),
      }),
    follow(running) {
      // Ending here writes nothing, or the session would be written from two windows.
      if (running) show(running)
      else close()
    },
  })
  /** Whoever does something here has the session counted here. */
  const focusClock = useMemo(
    () => ({
      ...clock,
      setRunning(isRunning: boolean) {
        // First, so that this window no longer counts as a follower when the timer changes.
        windows.count()
        clock.setRunning(isRunning)
      },
    }),
    [clock, windows.count],
  )

  function show({ session, timer, lengths, blockIds }: RunningFocus) {
    // Brings `written` along: should this window count later, it subtracts what the other one has
    // already put into tasks and log.
    setSession(session)
    setBlockIds(blockIds)
    clock.setLengths(lengths)
    clock.follow(timer)
    setFocusPage('timer')
  }

  function creditPhase({ phase, lengthMs }: PhaseTimer) {
    const present = setSession.now()
    if (!present) return
    const open = openIds()
    // An ended work phase gives its full length. A break gives nothing, but still renews
    // openBefore.
    const credits =
      phase === 'work' ? withMinutes(present.credits, lengthMs / 60_000, open, present.openBefore) : present.credits
    setSession({ ...present, credits, openBefore: open })
  }

  /** Puts into tasks and log what the session has brought until a moment. */
  function write(moment: number): SessionShare {
    const present = setSession.now()
    const timer = focusClock.now()
    if (!present || !timer) return nothingDone
    const { startedAt, begun, openBefore, written } = present
    const open = openIds()
    // These credits go into `written` only. Ten minutes into the second work phase a lone task has
    // 35 written, while present.credits stays at 25; stored there, the 10 would be added again by
    // the next write.
    const credits = withMinutes(present.credits, workedMinutes(timer, moment), open, openBefore)
    const share = {
      minutes: Math.round((moment - startedAt) / 60_000),
      cycleCount: timer.cycleCount,
      taskCount: countDone(present, open),
    }
    const { tasks } = listsNow()
    const credited = withFocusMinutes(tasks, credits, written.credits)
    // The same list means that no minutes changed, so the tasks are not touched.
    if (credited !== tasks) changeLists({ tasks: fromEvent(credited) })
    setFocusLog(withFocusSession(setFocusLog.now(), begun, share, written.share))
    // With zero minutes nothing went into the log, so there is nothing for the next write to
    // replace.
    setSession({ ...present, written: { credits, share: share.minutes > 0 ? share : null } })
    return share
  }

  function close() {
    focusClock.stop()
    setSession(null)
    setFocusPage(null)
    setBlockIds([])
    quiet.end()
  }

  function leave(showStats: boolean, moment: number) {
    if (setFocusPage.now() === null) return
    // On the statistics page the session has been written already. Writing again would add the
    // time spent reading them.
    if (setFocusPage.now() !== 'stats') {
      // Read before write() renews it. The statistics use only its start and its ticks, which
      // write() does not change.
      const session = setSession.now()
      const share = write(moment)
      setEnded(session && { session, share })
      focusClock.stop()
      setSession(null)
    }
    // The statistics keep the block, so that a tick can still be undone there, and the screen
    // stays undisturbed until close().
    if (showStats) setFocusPage('stats')
    else close()
  }

  function exitFocusMode(showStats = true) {
    windows.count()
    // Credits phases that ended unnoticed before the last write. If this finds an absence and
    // leaves by itself, the page is 'stats' by then, and the next line does not write the gap.
    focusClock.catchUp()
    leave(showStats, Date.now())
  }

  const commands = useCommands({
    /** With one more of today's tasks, if it is named. */
    openFocusMode(taskId?: string) {
      quiet.end = goUndisturbed()
      // A session that another window counts is shown as it stands, instead of settings for a
      // second one.
      const running = windows.elsewhereNow()
      if (running) return show(running)
      const items = getTasksForDate(toDateKey(new Date()))
      const block = focusBlockAt(items, minuteOfDay(new Date())).tasks
      // Left out if it is done, not among today's tasks or in the block already, so no id appears
      // twice.
      const asked = items.filter(task => String(task.id) === taskId && !task.completed && !block.includes(task))
      setBlockIds([...asked, ...block].map(({ id }) => id))
      focusClock.setLengths(usualLengths)
      setFocusPage('settings')
    },
    startFocusTimer() {
      // A second press finds the page on 'timer' and cannot begin another session.
      if (setFocusPage.now() !== 'settings') return
      // Another window may have started one while the settings stood open here.
      const running = windows.elsewhereNow()
      if (running) return show(running)
      const now = new Date()
      setSession({
        startedAt: now.getTime(),
        begun: { date: toDateKey(now), start: minuteOfDay(now) },
        ticked: [],
        openBefore: openIds(),
        credits: noCredits,
        written: { credits: noCredits, share: null },
      })
      setFocusPage('timer')
      focusClock.start()
      playHaptic()
      planner.markOnboardingStep('hasUsedFocusMode')
    },
    skipFocusPhase() {
      windows.count()
      focusClock.skip()
      // Another phase begins, so its minutes may fall back only on tasks that are open now.
      setSession(present => present && { ...present, openBefore: openIds() })
    },
    exitFocusMode,
    dismissFocusStats: () => exitFocusMode(false),
    focusCompleteTask(asked: TaskId) {
      // Completes the task even when no session runs or the task is not in the block; only the
      // tick below depends on those.
      planner.completeById(asked)
      const present = setSession.now()
      // The shell names a task by text.
      const id = setBlockIds
        .now()
        .map(presentId)
        .find(other => String(other) === String(presentId(asked)))
      if (!present || id === undefined) return
      windows.count()
      // A set, so that a task ticked, undone and ticked again counts once.
      setSession({ ...present, ticked: [...new Set([...present.ticked, id])] })
      if (!isBlockDone(blockNow())) return
      playFocusSound('complete')
      setTimeout(() => {
        // In the meantime the tick may have been undone, or the session ended and another begun,
        // which startedAt reveals.
        if (setSession.now()?.startedAt === present.startedAt && isBlockDone(blockNow())) exitFocusMode()
      }, lastTickSeenMs)
    },
  })
  const { keepWork } = useCommands({
    keepWork({ type }: Event) {
      // A window that only follows leaves the writing to the one that counts.
      if (windows.elsewhereNow()) return
      if (focusClock.catchUp()) write(Date.now())
      // After the write, so that the session handed over knows what it has written. A window that
      // is merely hidden goes on counting.
      if (type === 'pagehide') windows.leave()
    },
  })

  // The window may be closed next.
  const isRunning = session !== null
  // Depends on whether a session runs, not on the session itself, which each write replaces; the
  // listeners stay in place meanwhile.
  useEffect(() => {
    if (!isRunning) return
    document.addEventListener('visibilitychange', keepWork)
    window.addEventListener('pagehide', keepWork)
    return () => {
      document.removeEventListener('visibilitychange', keepWork)
      window.removeEventListener('pagehide', keepWork)
    }
  }, [isRunning, keepWork])

  const focusBlockTasks = useMemo(
    () => tasksOfBlock(blockIds, { tasks, unscheduledTasks, recurringTasks }),
    [blockIds, tasks, unscheduledTasks, recurringTasks],
  )

  const { countAgain } = useCommands({
    countAgain() {
      const present = setEnded.now()
      if (!present || setFocusPage.now() !== 'stats') return
      const { session, share } = present
      // Only the number of tasks can change here. With 3 ticked and one undone, the log loses 3
      // and gets 2, while minutes and sessions stay.
      const next = { ...share, taskCount: countDone(session) }
      if (next.taskCount === share.taskCount) return
      setFocusLog(withFocusSession(setFocusLog.now(), session.begun, next, share))
      setEnded({ session, share: next })
    },
  })
  // The last tick ends the session, and can still be undone.
  useEffect(() => {
    // In an empty block no task is open, so every tick would pass for done.
    if (focusBlockTasks.length > 0) countAgain()
  }, [focusBlockTasks, countAgain])

  // Minute and date instead of the time itself, so that the day's tasks are looked through again
  // only when one of these or the tasks change.
  const minute = minuteOfDay(currentTime)
  const today = toDateKey(currentTime)
  return {
    focusPage,
    focusClock,
    focusStats: ended?.share ?? nothingDone,
    focusStartedAt: session?.startedAt ?? null,
    focusBlockTasks,
    focusModeAvailable:
      useMemo(() => isFocusTime(getTasksForDate(today), minute), [getTasksForDate, today, minute]) ||
      windows.runningElsewhere !== null,
    ...commands,
  }
}
