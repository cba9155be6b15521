/*
 * Gathers in one object which overlays are open, along with what the two search hooks return.
 * False or null stands for closed, while a date, task id or range both opens an overlay and says
 * what it shows. The planner goes to both search hooks, and the jump hook also gets the setter of
 * the daily notes date. A task to peek at can also arrive as a window event.
 */
import { useEffect } from 'react'
import { useCommands, useSharedState } from '../core'
import { peekTaskEvent } from '../lib/taskLinks'
import { type TaskId, useFollowedId } from '../tasks'
import { useSearchJump } from './search/useSearchJump'
import { useSpotlight } from './search/useSpotlight'

type EditingInput = Parameters<typeof useSpotlight>[0] & Parameters<typeof useSearchJump>[0]

/** What is open above the views to find, read and change single things; the task form is the tasks' own. */
export function useEditing(planner: EditingInput) {
  const [showShortcutHelp, setShowShortcutHelp] = useSharedState(false)
  const [showStorageBreakdown, setShowStorageBreakdown] = useSharedState(false)
  const [showIncompleteTasks, setShowIncompleteTasks] = useSharedState<'today' | 'allTime' | null>(null)
  const [dailyNotesModalDate, setDailyNotesModalDate] = useSharedState<string | null>(null)
  /** A day of the series whose rule is being changed. */
  const [editingRecurrenceTaskId, setEditingRecurrenceTaskId] = useSharedState<TaskId | null>(null)
  const [peekedTaskId, setPeekedTaskId] = useSharedState<TaskId | null>(null)
  useFollowedId(setPeekedTaskId)

  const commands = useCommands({
    toggleShortcutHelp: () => setShowShortcutHelp(isOpen => !isOpen),
  })

  useEffect(() => {
    // An event without a detail or id gives null, so the same event also ends the peek.
    const peek = (event: Event) => setPeekedTaskId((event as CustomEvent<{ id?: TaskId }>).detail?.id ?? null)
    window.addEventListener(peekTaskEvent, peek)
    return () => window.removeEventListener(peekTaskEvent, peek)
  }, [setPeekedTaskId])

  // Both search hooks run here on every render, so this return must not become conditional. Where
  // names coincide, the later entry wins.
  return {
    ...useSpotlight(planner),
    ...useSearchJump(planner, setDailyNotesModalDate),
    showShortcutHelp,
    setShowShortcutHelp,
    showStorageBreakdown,
    setShowStorageBreakdown,
    showIncompleteTasks,
    setShowIncompleteTasks,
    dailyNotesModalDate,
    setDailyNotesModalDate,
    editingRecurrenceTaskId,
    setEditingRecurrenceTaskId,
    peekedTaskId,
    setPeekedTaskId,
    ...commands,
  }
}
