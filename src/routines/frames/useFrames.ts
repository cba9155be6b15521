/*
 * Holds the shared list of time frames with the state of their menus and dialogs, and the commands
 * that change them. Commands read the list through setGtdFrames.now(), so they work on the present
 * frames, not on those of the last render. Changes to a frame or to one of its dates push a step
 * of undo; a deletion pushes none but is recorded by id. An effect clears away expired frames once
 * the data is loaded. The slice ties the list to its key in the store.
 */
import { useEffect, useEffectEvent } from 'react'
import { jsonSlice, type PlayUISound, recordPresence, useCommands, useSharedState } from '../../core'
import { type Frame, type FrameInstance, frameKind } from '../../lib/busyTime'
import { changedFields, earlierFields } from '../../lib/changedFields'
import { timeToMinutes } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
import { listOf } from '../../lib/recordKinds'
import { changeRecord } from '../../lib/recordList'
import { type UndoStep, undoStep } from '../../lib/undoStep'
import { recordTombstones } from '../../platform/tombstones'
import { isTrayWindow } from '../../platform/trayWindow'
import { claimStep, type Household, unownedOf, withOwners } from '../household'
import type { FrameToSave } from './frameFields'
import { expiredFrames, frameDayStep, withFrameException } from './frameRules'

/**
 * Deletions, the undo of a new frame and the slice all have to use this same key.
 */
const deletedIdsKey = 'dar-adarave-deleted-frame-ids'

interface PointerAt {
  clientX: number
  clientY: number
}

/** A menu, and where the pointer was when it was asked for. */
interface MenuPlace {
  x: number
  y: number
  dateStr: string
}

interface FramesInput extends Pick<Household, 'hrOwner' | 'hasOwner'> {
  /** The date of the application's clock. */
  today: string
  /**
   * No frame is removed as expired before this is true.
   */
  dataLoaded: boolean
  pushUndoAction(step: UndoStep): void
  playUISound: PlayUISound
}

/** The time frames of the day, all owners'. */
export function useFrames({ today, dataLoaded, hrOwner, hasOwner, pushUndoAction, playUISound }: FramesInput) {
  const [gtdFrames, setGtdFrames] = useSharedState<Frame[]>([])
  const [showFramesModal, setShowFramesModal] = useSharedState(false)
  const [frameContextMenu, setFrameContextMenu] = useSharedState<(MenuPlace & { frameId: string }) | null>(null)
  const [timelineContextMenu, setTimelineContextMenu] = useSharedState<(MenuPlace & { timeMinutes: number }) | null>(
    null,
  )
  // The date and the span, in minutes of the day, that the form for a new frame starts with; null
  // while it is closed.
  const [quickAddFrameModal, setQuickAddFrameModal] = useSharedState<{
    dateStr: string
    startMinutes: number
    endMinutes: number
  } | null>(null)
  const [frameAdjustModal, setFrameAdjustModal] = useSharedState<FrameInstance | null>(null)

  /** False when the store has no room for the deletions: the frames stay, too. */
  function remove(frames: Frame[]): boolean {
    // Comes before the list is changed. The other way round, a full store would lose the frames
    // here without a record of their deletion.
    if (!recordTombstones(deletedIdsKey, frames, new Date())) return false
    const ids = frames.map(({ id }) => id)
    setGtdFrames(all => all.filter(({ id }) => !ids.includes(id)))
    return true
  }

  // An undefined id finds nothing, which is how saveFrame recognises a new frame.
  const findFrame = (id: string | undefined) => setGtdFrames.now().find(frame => frame.id === id)

  // Undo writes back the earlier values of just the changed fields, so whatever else has changed
  // in the frame since then stays.
  function change(frame: Frame, changes: Partial<Frame>) {
    const write = (fields: Partial<Frame>) => {
      // Made at each write and later than the frame's present stamp, so undo and redo count as
      // newer changes, too.
      const lastModified = stampAfter(new Date(), findFrame(frame.id)?.lastModified)
      setGtdFrames(frames => changeRecord(frames, frame.id, present => ({ ...present, ...fields, lastModified })))
      // False once the frame has been deleted; the step then reports that it failed.
      return findFrame(frame.id) !== undefined
    }
    write(changes)
    pushUndoAction(undoStep(earlierFields(frame, changes), changes, write))
  }

  const removeExpired = useEffectEvent(() => {
    const expired = expiredFrames(gtdFrames, today)
    if (expired.length) remove(expired)
  })
  // Depends on the list so that frames which come in later are checked as well. This settles:
  // after a removal the next run finds nothing expired, and a removal that fails leaves the list
  // as it was, so no further run follows.
  useEffect(() => {
    if (dataLoaded && !isTrayWindow()) removeExpired()
  }, [dataLoaded, gtdFrames, today])

  function changeDay(id: string, date: string, changes: { start?: string; end?: string; deleted: boolean }) {
    // Read before the write, as undo needs what the date had until now.
    const before = findFrame(id)?.exceptions?.[date]
    // Laid over what the date already has: a skipped day keeps its moved times, and new times with
    // `deleted` false bring a skipped day back.
    const exception = { ...before, ...changes }
    setGtdFrames(frames => changeRecord(frames, id, frame => withFrameException(frame, date, exception, new Date())))
    // Has to follow the write, because frameDayStep reads from the list what the date has become.
    pushUndoAction(frameDayStep(setGtdFrames, id, date, before))
    playUISound('click')
  }

  const commands = useCommands({
    openFrameMenu: ({ clientX: x, clientY: y }: PointerAt, { frameId, date: dateStr }: FrameInstance) =>
      setFrameContextMenu({ x, y, frameId, dateStr }),
    /** For an empty place of a timeline. */
    openSlotMenu: ({ clientX: x, clientY: y }: PointerAt, dateStr: string, startTime: string) =>
      setTimelineContextMenu({ x, y, dateStr, timeMinutes: timeToMinutes(startTime) }),
    // A frame that is still in the list gets only the fields that differ, and neither a stamp nor
    // a step of undo if none do. Any other is added under a new id, even if it came with one.
    saveFrame({ id, ...frame }: FrameToSave) {
      const present = findFrame(id)
      if (present) {
        // The id was taken out of the frame above; put back, it doesn't count as a change.
        const changes = changedFields(present, { ...frame, id: present.id })
        if (Object.keys(changes).length > 0) change(present, changes)
        return
      }
      const ownerSyncId = frame.ownerSyncId ?? hrOwner
      const lastModified = stampAfter(new Date(), frame.lastModified)
      // The frame's own owner goes before hrOwner; with neither, no owner is added.
      const added = { ...frame, ...(ownerSyncId && { ownerSyncId }), id: crypto.randomUUID(), lastModified }
      setGtdFrames(frames => [...frames, added])
      // The step leads from absent to present, so undo takes the frame out of the list and redo
      // brings it back.
      pushUndoAction(undoStep(false, true, recordPresence(setGtdFrames, deletedIdsKey, added.id)))
    },
    claimUnownedFrames: (owner: string) =>
      pushUndoAction(
        claimStep([unownedOf(setGtdFrames.now(), hasOwner)], owner, owners =>
          setGtdFrames(frames => withOwners(frames, owners, new Date())),
        ),
      ),
    deleteFrame: (id: string) => remove(setGtdFrames.now().filter(frame => frame.id === id)),
    skipFrameForDay: (id: string, date: string) => changeDay(id, date, { deleted: true }),
    saveFrameAdjust: (id: string, date: string, span: { start: string; end: string }) =>
      changeDay(id, date, { ...span, deleted: false }),
  })

  const slice = jsonSlice('dar-adarave-gtd-frames', setGtdFrames, {
    deletedIds: deletedIdsKey,
    kind: listOf(frameKind),
  })
  return {
    gtdFrames,
    setGtdFrames,
    showFramesModal,
    setShowFramesModal,
    frameContextMenu,
    setFrameContextMenu,
    timelineContextMenu,
    setTimelineContextMenu,
    quickAddFrameModal,
    setQuickAddFrameModal,
    frameAdjustModal,
    setFrameAdjustModal,
    ...commands,
    slices: [slice],
  }
}
