import { changeRecord } from '../../lib/recordList'
import { undoStep } from '../../lib/undoStep'
import { playHaptic } from '../../platform/haptics'
import { frameDayStep, type HyperZelvoSessionConfig, sessionConfigOf } from '../../routines'
import { hasId, parseRecurringId, type Task, type TaskId, withSeries } from '../../tasks'
import { quarterSteps } from '../grid/timeGeometry'
import { resizeDeviceEvent } from './deviceMoves'
import { setDragState } from './dragStore'
import type { DragPlanner } from './planner'
import {
  type Edge,
  edgeLimits,
  frameSpanOn,
  ownTimesOn,
  sessionSpanOn,
  withEntry,
  withFrameSpan,
  withMovedEdge,
  withOwnTimes,
  withSessionSpan,
} from './pullRules'
import { changeRoutine } from './routineMoves'

// Pulling the edges of blocks, frames and sessions, with mouse or pen. A finger pulls blocks alone: the other edges are
// unseen and run across the day. Only a mouse pulls at once, as who scrolls can begin on an edge.

/** As long as a list's row, an edge waits for a finger to rest on it: one that has just set off counts as resting, too. */
const holdMs = 400

interface PressEvent {
  currentTarget?: Element
  clientY: number
  pointerId: number
  pointerType: string
  button: number
  stopPropagation(): void
}

interface Pull {
  hourHeight: number
  /** How many minutes the edge can go up and down. */
  limits: [number, number]
  /** Called when the edge has come to another quarter hour. */
  onStep(minutes: number): void
  onEnd?(minutes: number): void
}

/**
 * Follows the pointer until the press ends, also while the day scrolls. The click that may come then is not meant for the grid.
 */
function followPull(press: PressEvent, { hourHeight, limits, onStep, onEnd }: Pull): void {
  if (press.button !== 0) return
  press.stopPropagation()
  const listening = new AbortController()
  const [least, most] = limits
  const day = press.currentTarget?.closest<HTMLElement>('[data-date-column]')
  const date = day?.dataset.dateColumn
  const placeOf = ({ clientY }: { clientY: number }) => clientY - (day?.getBoundingClientRect().top ?? 0)
  const pressedPlace = placeOf(press)
  let minutes = 0

  let isHeld = press.pointerType === 'mouse'
  const hold = () => {
    isHeld = true
    // Holds the day still, by `moveTouch`.
    setDragState({ isResizing: true })
    playHaptic('light')
  }
  const holdTimer = isHeld ? undefined : setTimeout(hold, holdMs)

  const move = (event: PointerEvent) => {
    if (event.pointerId !== press.pointerId || !isHeld) return
    setDragState({ isResizing: true, hoverPreviewTime: null, hoverPreviewDate: null })
    // An arrow key has brought another day.
    if (day && !(day.isConnected && day.dataset.dateColumn === date)) return
    const steps = quarterSteps(placeOf(event) - pressedPlace, hourHeight)
    const next = steps && Math.min(most, Math.max(least, steps))
    if (next === minutes) return
    minutes = next
    onStep(minutes)
  }
  const end = (event: Event) => {
    if (event instanceof PointerEvent && event.pointerId !== press.pointerId) return
    listening.abort()
    clearTimeout(holdTimer)
    // The browser scrolls: nobody can hold a day that still rolled when the finger stopped it on this edge.
    if (event.type === 'pointercancel' && minutes) {
      minutes = 0
      onStep(0)
    }
    if (isHeld) onEnd?.(minutes)
    setTimeout(() => setDragState({ isResizing: false }))
  }
  const { signal } = listening
  document.addEventListener('pointermove', move, { signal })
  document.addEventListener('pointerup', end, { signal })
  document.addEventListener('pointercancel', end, { signal })
  window.addEventListener('blur', end, { signal })
  // An edge that is drawn away meanwhile, as beyond midnight, is the only one to hear of its finger.
  const edge = press.currentTarget
  const holdDay = (event: Event) => isHeld && event.cancelable && event.preventDefault()
  edge?.addEventListener('touchmove', holdDay, { signal, passive: false })
  edge?.addEventListener('touchend', end, { signal })
  edge?.addEventListener('touchcancel', end, { signal })
  // Two fingers undo or zoom.
  document.addEventListener('touchstart', ({ touches }) => touches.length > 1 && clearTimeout(holdTimer), { signal })
  // The block itself must not be dragged along, nor text be selected.
  const refuse = (event: Event) => {
    event.preventDefault()
    event.stopPropagation()
  }
  document.addEventListener('dragstart', refuse, { capture: true, signal })
  document.addEventListener('selectstart', refuse, { capture: true, signal })
  // In Firefox, the menu of a long press ends the touch.
  document.addEventListener('contextmenu', refuse, { capture: true, signal })
}

const lengthLimits = (duration: number) => edgeLimits({ start: 0, end: duration }, 'bottom', Number.POSITIVE_INFINITY)

interface EdgeResizeInput extends DragPlanner {
  getHourHeight(): number
}

export function edgeResize(planner: EdgeResizeInput) {
  const { setTasks, setGtdFrames, setProjects, playUISound } = planner

  /** Lengthens a task, or one day of a series, which has no length of its own again at 0 if it had none. */
  function lengthen({ id, duration }: Task): (minutes: number) => void {
    const lengthAfter = (minutes: number) => (minutes ? (duration ?? 0) + minutes : duration)
    const occurrence = parseRecurringId(id)
    if (!occurrence) {
      return minutes =>
        setTasks(tasks => tasks.map(task => (task.id === id ? { ...task, duration: lengthAfter(minutes) } : task)))
    }
    const { templateId, dateStr } = occurrence
    const before = planner.listsNow().recurringTasks.find(hasId(templateId))?.exceptions?.[dateStr]
    return minutes => {
      const own = minutes ? { ...before, duration: lengthAfter(minutes) } : before
      planner.changeLists(
        withSeries(planner.listsNow(), templateId, template => ({
          ...template,
          exceptions: withEntry(template.exceptions, dateStr, own),
        })),
      )
    }
  }

  // `hourHeight`: for views without a measured time grid.
  return {
    handleResizeStart(item: Task, press: PressEvent, hourHeight = planner.getHourHeight()) {
      const duration = item.duration ?? 0
      const setLonger = lengthen(item)
      followPull(press, {
        hourHeight,
        limits: lengthLimits(duration),
        onStep: setLonger,
        onEnd(minutes) {
          playUISound('tick')
          if (!minutes) return
          if (item._native) return resizeDeviceEvent(planner, item, minutes)
          // The whole pull is one step.
          setLonger(0)
          planner.pushUndo(() => setLonger(minutes))
        },
      })
    },
    handleRoutineResizeStart(
      routine: { id: TaskId; duration?: number | null },
      press: PressEvent,
      hourHeight = planner.getHourHeight(),
    ) {
      const duration = routine.duration ?? 0
      followPull(press, {
        hourHeight,
        limits: lengthLimits(duration),
        onStep: minutes => changeRoutine(planner, routine.id, { duration: duration + minutes }),
      })
    },

    handleFrameResizeStart(
      id: string,
      date: string,
      edge: Edge,
      press: PressEvent,
      hourHeight = planner.getHourHeight(),
    ) {
      const pressed = setGtdFrames.now().find(frame => frame.id === id)
      if (!pressed || press.pointerType === 'touch') return
      const span = frameSpanOn(pressed, date)
      followPull(press, {
        hourHeight,
        limits: edgeLimits(span, edge),
        onStep: minutes =>
          setGtdFrames(frames =>
            changeRecord(frames, id, frame =>
              withFrameSpan(frame, date, withMovedEdge(span, edge, minutes), new Date()),
            ),
          ),
        onEnd(minutes) {
          if (!minutes) return
          planner.pushUndoAction(frameDayStep(setGtdFrames, id, date, pressed.exceptions?.[date]))
          playUISound('tick')
        },
      })
    },
    handleSessionResizeStart(
      projectId: string,
      date: string,
      edge: Edge,
      press: PressEvent,
      hourHeight = planner.getHourHeight(),
    ) {
      // Read anew for each step: a completion may arrive during the pull.
      const presentConfig = () => {
        const project = setProjects.now().find(({ id }) => id === projectId)
        return project && sessionConfigOf(project)
      }
      const pressed = presentConfig()
      if (!pressed || press.pointerType === 'touch') return
      const span = sessionSpanOn(pressed, date)
      followPull(press, {
        hourHeight,
        limits: edgeLimits(span, edge),
        onStep(minutes) {
          const config: HyperZelvoSessionConfig = presentConfig() ?? pressed
          const hyperzelvo = withSessionSpan(config, date, edge, withMovedEdge(span, edge, minutes))
          planner.updateProject(projectId, { hyperzelvo })
        },
        onEnd(minutes) {
          if (!minutes) return
          const write = (times: ReturnType<typeof ownTimesOn>) => {
            const config = presentConfig()
            if (config) planner.updateProject(projectId, { hyperzelvo: withOwnTimes(config, date, times) })
            return Boolean(config)
          }
          const after = ownTimesOn(presentConfig() ?? pressed, date)
          planner.pushUndoAction(undoStep(ownTimesOn(pressed, date), after, write))
          playUISound('tick')
        },
      })
    },
  }
}
