/*
 * Holds a draft of choices for today's routines and hands them to the planner in one go. Each
 * press derives new choices from those still valid, and the picked list is worked out again on
 * every render from the planner's current routines plus the draft. Applying writes the draft,
 * offers an undo step and empties it.
 */
import { useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { undoStep } from '../../lib/undoStep'
import {
  newlyPicked,
  noChoices,
  type PickedRoutine,
  pickedRoutines,
  type RoutineChoices,
  reverseChoices,
  withRoutineTime,
  withToggledRoutine,
} from './routineSelection'
import type { RoutineBucket, RoutineDefinition } from './routines'

export type RoutineDraft = ReturnType<typeof useRoutineChoices>

/** What somebody is picking for today. Nothing of it counts before `apply`. */
export function useRoutineChoices() {
  const { markOnboardingStep, pushUndoAction } = useAppContext()
  const { routineDefinitions, allTodayRoutines, routinesDate, applyRoutineChoices } = useFeatureContext()
  const { ownedBy, hrViewUserSyncId, hrOwner } = useFeatureContext()
  // The owner is kept beside the choices, so that a draft made for one user is dropped when
  // another is viewed.
  const [draft, setDraft] = useState({ owner: hrViewUserSyncId, choices: noChoices })
  // Another user's day begins with what is picked for them.
  if (draft.owner !== hrViewUserSyncId) setDraft({ owner: hrViewUserSyncId, choices: noChoices })
  const known = new Set([...Object.values(routineDefinitions).flat(), ...allTodayRoutines].map(({ id }) => id))
  // What was picked may be deleted by now.
  const choices: RoutineChoices = new Map([...draft.choices].filter(([id]) => known.has(id)))
  const choose = (next: RoutineChoices) => setDraft({ ...draft, choices: next })

  // Toggling compares with this user's routines only, while newlyPicked gets everybody's, to find
  // one that can be shared.
  const routines = allTodayRoutines.filter(routine => ownedBy(routine, hrViewUserSyncId))
  return {
    picked: pickedRoutines(routines, choices),
    hasChanged: choices.size > 0,
    toggle: (routine: Pick<RoutineDefinition, 'id' | 'name'>, bucket: RoutineBucket) =>
      choose(withToggledRoutine(choices, routines, newlyPicked(routine, bucket, hrOwner, allTodayRoutines))),
    setTime: (routine: PickedRoutine, startTime: string | null) => choose(withRoutineTime(choices, routine, startTime)),
    apply() {
      // Undo and redo use this same function and the date of this render, so they are refused once
      // the planner is on another day.
      const write = (next: RoutineChoices) => applyRoutineChoices(next, routinesDate)
      if (write(choices) && choices.size > 0) {
        pushUndoAction(undoStep(reverseChoices(allTodayRoutines, choices), choices, write))
      }
      choose(noChoices)
      markOnboardingStep('hasSetupRoutines')
    },
  }
}
