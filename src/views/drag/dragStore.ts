import { useSyncExternalStore } from 'react'
import { type DayTime, timeToMinutes } from '../../lib/civilDate'
import type { TaskId } from '../../tasks'
import type { DragSource } from './dropRules'

// What is being dragged, pulled or pointed at. Kept apart from the contexts, so that a move of the pointer draws the mark
// under it and nothing else.

/** A task of any list, or one of today's routines. */
export interface DragItem {
  id: TaskId
  title?: string
  /** Of a routine. */
  name?: string
  color?: string | null
  nativeCalendarColor?: string | null
  startTime?: string | null
  duration?: number | null
  imported?: boolean
  _overdueType?: 'scheduled' | 'deadline'
}

interface DragState {
  draggedTask: DragItem | null
  dragSource: DragSource | 'routine' | null
  /** Where a drop would land now. */
  dragPreviewTime: string | null
  dragPreviewDate: string | null
  /** The date whose all-day row is under the pointer. */
  dragOverAllDay: string | null
  dragOverInbox: boolean
  dragOverRecycleBin: boolean

  /** The empty slot under the pointer. */
  hoverPreviewTime: string | null
  hoverPreviewDate: string | null

  /** An edge is being pulled, or has been until the click that ends the pull. */
  isResizing: boolean

  /** What a finger carries. */
  mobileDragTaskIdState: TaskId | null
  mobileDragIsRoutine: boolean
  /** A time, or "all-day". */
  mobileDragPreviewTime: string | null
  mobileDragPreviewDate: string | null
  mobileDragOverTrash: boolean
}

export const noDropTarget = {
  dragPreviewTime: null,
  dragPreviewDate: null,
  dragOverAllDay: null,
  dragOverInbox: false,
  dragOverRecycleBin: false,
}

export const nothingDragged = { draggedTask: null, dragSource: null, ...noDropTarget }

export const nothingCarried = {
  mobileDragTaskIdState: null,
  mobileDragIsRoutine: false,
  mobileDragPreviewTime: null,
  mobileDragPreviewDate: null,
  mobileDragOverTrash: false,
}

const atRest: DragState = {
  ...nothingDragged,
  ...nothingCarried,
  hoverPreviewTime: null,
  hoverPreviewDate: null,
  isResizing: false,
}

let present = atRest
const listeners = new Set<() => void>()

/** For events; to draw, use `useDragState`. */
export const dragState = () => present

export function setDragState(changes: Partial<DragState>): void {
  const names = Object.keys(changes) as (keyof DragState)[]
  if (names.every(name => changes[name] === present[name])) return
  present = { ...present, ...changes }
  for (const listener of listeners) listener()
}

/** The minutes that what is dragged needs before midnight: none if it lasts past that already, as a night shift does. */
export function roomBeforeMidnight(): number {
  const { startTime, duration } = present.draggedTask ?? {}
  const minutes = duration ?? 0
  return timeToMinutes(startTime) + minutes > 1440 ? 0 : minutes
}

/** For what is about to cover the slot. */
export function takeHoveredSlot(): DayTime | undefined {
  const { hoverPreviewDate: date, hoverPreviewTime: startTime } = present
  setDragState({ hoverPreviewDate: null, hoverPreviewTime: null })
  return date && startTime ? { date, startTime } : undefined
}

/** For a day that goes out of sight: the next new task would still begin there. */
export function dropHoverOn(date: string): void {
  if (present.hoverPreviewDate === date) setDragState({ hoverPreviewDate: null, hoverPreviewTime: null })
}

/** Whether a card is on its way, or an edge. */
export const isGestureActive = () =>
  present.isResizing || present.draggedTask !== null || present.mobileDragTaskIdState !== null

export const resetDragState = () => setDragState(atRest)

function subscribe(listener: () => void) {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

/** Draws again when what is selected changes. A column selects the time only while the date is its own. */
export const useDragState = <T extends string | number | boolean | object | null>(select: (state: DragState) => T): T =>
  useSyncExternalStore(subscribe, () => select(present))

/** The line of a drop, a carried card or the empty slot under the pointer, for the column of one date. */
export const dropTimeOn = (date: string) => (state: DragState) =>
  state.draggedTask && state.dragPreviewDate === date ? state.dragPreviewTime : null

export const carriedTimeOn = (date: string) => (state: DragState) =>
  state.mobileDragPreviewDate === date && state.mobileDragPreviewTime !== 'all-day' ? state.mobileDragPreviewTime : null

export const hoverTimeOn = (date: string) => (state: DragState) =>
  !state.draggedTask && !state.isResizing && state.hoverPreviewDate === date ? state.hoverPreviewTime : null
