/*
 * Pushes the selected day to a TRMNL display, and shares the settings, status, advice and time of
 * the last success with whoever uses the hook. Two timers and a call by hand lead to the same
 * command, performTrmnlSync, which reads the current settings, loads the push code and hands it
 * `present` to build the content. The answer then sets time, advice and status. The settings and
 * the time are also returned as slices for storage, both marked deviceOnly; status and advice are
 * not.
 */
import type { TFunction } from 'i18next'
import { useEffect, useRef } from 'react'
import { jsonSlice, textSlice, useCommands, useSharedState } from '../core'
import type { Project } from '../goals'
import { toDateKey } from '../lib/civilDate'
import { observedStore } from '../platform/localStore'
import { isTrayWindow } from '../platform/trayWindow'
import { type Habit, type HabitLogs, habitCount, type TodayRoutine } from '../routines'
import { type DailyNotes, dailyNoteText, inProjectTest, openInboxTasks, type Task, type VisibilityTest } from '../tasks'
import type { adviceOn } from './push'
import { noTrmnl, trmnlConfigKey, trmnlConfigKind, trmnlLastSyncedKey } from './trmnlConfig'

interface TrmnlInput {
  t: TFunction
  language: string
  dataLoaded: boolean
  selectedDate: Date
  use24HourClock: boolean
  tasks: Task[]
  unscheduledTasks: Task[]
  isVisibleForUser: VisibilityTest
  getTasksForDate(date: string, applyTagFilter?: boolean): Task[]
  activeHabits: Habit[]
  habitLogs: HabitLogs
  dailyNotes: DailyNotes
  todayRoutines: TodayRoutine[]
  routinesEnabled: boolean
  goalsProjectsEnabled: boolean
  projects: Project[]
}

type SyncStatus = 'idle' | 'syncing' | 'success' | 'error'

/**
 * Counted from the latest edit: after edits at 0 s and 6 s, one push is tried at 16 s.
 */
const afterEditMs = 10_000
const everyMs = 60_000

/** Tells an e-ink display of the selected day. Until somebody switches it on, only its settings are read. */
export function useTrmnlSync(input: TrmnlInput) {
  // Has to start from the very object noTrmnl: the slice at the end compares by identity, so an
  // equal copy would be written to storage.
  const [trmnlConfig, setTrmnlConfig] = useSharedState(noTrmnl)
  const [trmnlSyncStatus, setTrmnlSyncStatus] = useSharedState<SyncStatus>('idle')
  /** After a failure. */
  const [trmnlAdvice, setTrmnlAdvice] = useSharedState<ReturnType<typeof adviceOn> | null>(null)
  const [trmnlLastSynced, setTrmnlLastSynced] = useSharedState<string | null>(null)

  const date = toDateKey(input.selectedDate)
  // Set on mount and again whenever the date key changes. Another time on the same day leaves it
  // alone. A ref, because a new value needs no render.
  const chosenAt = useRef(0)
  useEffect(() => {
    chosenAt.current = Date.now()
  }, [date])

  // Handed over as a function, so the content and its `now` are made when the push asks for them,
  // not when the command starts.
  function present() {
    const { t, language, use24HourClock } = input
    const isInProject = inProjectTest(input.goalsProjectsEnabled ? input.projects : [])
    const openInbox = openInboxTasks(input.unscheduledTasks, input.isVisibleForUser)
    return {
      ...{ t, language, use24HourClock, date, now: new Date() },
      items: input.getTasksForDate(date, false).filter(task => !task.isExample),
      inboxCount: openInbox.filter(task => !isInProject(task)).length,
      habits: input.activeHabits.map(habit => ({
        name: habit.name,
        count: habitCount(input.habitLogs, date, habit.id),
        target: habit.target,
      })),
      routines: input.routinesEnabled ? input.todayRoutines : [],
      note: dailyNoteText(input.dailyNotes[date]),
    }
  }

  const { performTrmnlSync } = useCommands({
    async performTrmnlSync(isAutomatic = false) {
      // Read at the moment of the call, not taken from a render, since a timer may call long after
      // the settings were last drawn. A call by hand also ends on the next line while the display
      // is off or has no address.
      const config = setTrmnlConfig.now()
      if (!config.enabled || !config.webhookUrl) return
      try {
        // Loaded only once a push is really wanted. If loading fails, the catch below reports it
        // like any other error.
        const { pushToTrmnl, adviceOn } = await import('./push')
        const answer = await pushToTrmnl({
          store: observedStore,
          config,
          day: present,
          chosenAt: chosenAt.current,
          now: Date.now,
          manual: !isAutomatic,
          // The status changes only when the push calls this, not with every attempt.
          onStart: () => setTrmnlSyncStatus('syncing'),
        })
        // Without an answer, nothing is recorded: neither time nor advice nor a result.
        if (!answer) return
        if (answer.success) setTrmnlLastSynced(new Date().toISOString())
        else console.error('TRMNL sync failed:', answer.error)
        setTrmnlAdvice(answer.success ? null : adviceOn(answer))
        setTrmnlSyncStatus(answer.success ? 'success' : 'error')
      } catch (error) {
        console.error('TRMNL sync error:', error)
        // An exception brings no answer to draw advice from, and the advice of an earlier failure
        // would mislead.
        setTrmnlAdvice(null)
        setTrmnlSyncStatus('error')
      }
    },
  })

  const isOn = input.dataLoaded && trmnlConfig.enabled && trmnlConfig.webhookUrl !== '' && !isTrayWindow()
  useEffect(() => {
    if (!isOn) return
    // Edits don't restart this one, so steady typing that keeps putting off the short timer can't
    // put off this one.
    const timer = setInterval(() => performTrmnlSync(true), everyMs)
    return () => clearInterval(timer)
  }, [isOn, performTrmnlSync])

  const { tasks, unscheduledTasks, activeHabits, habitLogs, todayRoutines, routinesEnabled } = input
  // Each change of these begins the wait anew.
  useEffect(() => {
    if (!isOn) return
    const timer = setTimeout(() => performTrmnlSync(true), afterEditMs)
    return () => clearTimeout(timer)
  }, [isOn, tasks, unscheduledTasks, activeHabits, habitLogs, todayRoutines, routinesEnabled, performTrmnlSync])

  const config = jsonSlice(trmnlConfigKey, setTrmnlConfig, { kind: trmnlConfigKind, deviceOnly: true })
  return {
    trmnlConfig,
    setTrmnlConfig,
    trmnlSyncStatus,
    trmnlAdvice,
    trmnlLastSynced,
    performTrmnlSync,
    slices: [
      // Who has never set it up keeps nothing of it.
      { ...config, text: (value: unknown = config.now()) => (value === noTrmnl ? null : config.text(value)) },
      { ...textSlice(trmnlLastSyncedKey, setTrmnlLastSynced), deviceOnly: true },
    ],
  }
}
