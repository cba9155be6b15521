import { useEffect } from 'react'
import { useCommands } from '../core'
import type { Task } from '../tasks'

// Where buttons lead. Each form of the planner gets there in its own way: by dialogs, by tabs, or from the tray by the
// main window.

/** An item with the moment at which it stands. */
export type PlacedItem = Pick<Task, 'id' | 'date' | 'startTime' | 'deadline'>

// A type, as `useCommands` takes no interface.
export type Places = {
  /** To a date and, if it is given, a time on it. */
  goToMoment(date: string, startTime?: string | null): void
  /** To an item, which is then marked for a moment. */
  goToTask(item: PlacedItem): void
  /** To where habits and routines are managed. */
  openHabits(): void
  openRoutines(): void
  /** To the times that a model proposes for the inbox. */
  openSmartSchedule(): void
  /** To those for what was left undone. */
  openReschedule(): void
  /** To a goal with its projects. */
  goToGoal(id: string): void
  startFocus(): void
  /** Into the focus session that a project has on a date; before its time, only to the goals. */
  goToSession(projectId: string, date: string, isUpcoming: boolean): void
}

let present: Places | null = null

/** The ways of the form that the window has now. */
export const presentPlaces = () => present

/** For the screen that holds a whole form of the planner. */
export function useAsPlaces(places: Places): Places {
  const lasting = useCommands(places)
  useEffect(() => {
    present = lasting
    return () => {
      if (present === lasting) present = null
    }
  }, [lasting])
  return lasting
}
