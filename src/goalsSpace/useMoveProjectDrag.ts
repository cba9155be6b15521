import { type DragEvent, type TouchEvent, useCallback, useState } from 'react'
import { useBusyWhile, useCommands, useFeatureContext } from '../core'

/** A goal, or null for the projects that stand alone; undefined for none. */
type DropGoal = string | null | undefined

interface Drop {
  projectId: string | null
  goal: DropGoal
  /** The project that it would be put before. */
  beforeId: string | null
}

const nothing: Drop = { projectId: null, goal: undefined, beforeId: null }

/** Where a finger is, by the marks of the places that take projects. */
function dropUnder({ clientX, clientY }: { clientX: number; clientY: number }, projectId: string): Drop | null {
  const zone = document.elementFromPoint(clientX, clientY)?.closest<HTMLElement>('[data-move-goal]')
  if (!zone) return null
  const { moveGoal, moveBefore } = zone.dataset
  return { projectId, goal: moveGoal || null, beforeId: moveBefore && moveBefore !== projectId ? moveBefore : null }
}

/**
 * Projects are carried to another place or goal: with the mouse by the platform's dragging, with a finger by their grip.
 * `needsNeighbour`: a finger puts them only before another one.
 */
export function useMoveProjectDrag({ needsNeighbour = false } = {}) {
  const { moveProject } = useFeatureContext()
  const [drop, setDrop] = useState(nothing)
  const { projectId } = drop

  // News from elsewhere would take the card from under the finger.
  useBusyWhile(projectId !== null)

  const { startTouch, ...commands } = useCommands({
    startTouch: carryByFinger,
    end: () => setDrop(nothing),
    over: (goal: DropGoal, beforeId: string | null = null) =>
      setDrop(now => ({ ...now, goal, beforeId: beforeId === now.projectId ? null : beforeId })),
    /** Puts the carried project where it was let go. */
    land(goal: string | null, beforeId: string | null = null) {
      if (projectId) moveProject(projectId, goal, beforeId === projectId ? null : beforeId)
      setDrop(nothing)
    },
  })

  function carryByFinger(id: string) {
    let target: Drop | null = null
    const move = (event: globalThis.TouchEvent) => {
      event.preventDefault()
      const finger = event.touches[0]
      const found = finger && dropUnder(finger, id)
      if (!found || (needsNeighbour && !found.beforeId)) return
      target = found
      setDrop(found)
    }
    const listening = new AbortController()
    const end = (event: Event) => {
      listening.abort()
      if (target && event.type === 'touchend') moveProject(id, target.goal ?? null, target.beforeId)
      setDrop(nothing)
    }
    const { signal } = listening
    setDrop({ ...nothing, projectId: id })
    document.addEventListener('touchmove', move, { passive: false, signal })
    document.addEventListener('touchend', end, { signal })
    document.addEventListener('touchcancel', end, { signal })
    document.addEventListener('dragstart', event => event.preventDefault(), { signal })
  }

  const { end } = commands
  const handleOf = useCallback(
    (id: string) => ({
      draggable: true,
      onDragStart(event: DragEvent<HTMLElement>) {
        event.dataTransfer.effectAllowed = 'move'
        event.dataTransfer.setData('application/x-project', id)
        const card = event.currentTarget.closest('[data-project-id]')
        if (card) event.dataTransfer.setDragImage(card, 30, 30)
        // The picture of the card is taken first: it would be pale.
        setTimeout(() => setDrop({ ...nothing, projectId: id }))
      },
      onDragEnd: end,
      onTouchStart: (_: TouchEvent) => startTouch(id),
    }),
    [end, startTouch],
  )
  return { ...drop, ...commands, handleOf }
}

export type ProjectDrag = ReturnType<typeof useMoveProjectDrag>
