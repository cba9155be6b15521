import type { SharedSetter } from '../../core'
import type { Frame } from '../../lib/busyTime'
import { addDays } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
import { changeRecord } from '../../lib/recordList'
import { stampSeries } from '../../lib/ruleAndDays'
import { extractTags } from '../../lib/titleText'
import { undoStep } from '../../lib/undoStep'
import { isMainInboxTask, type Task, type VisibilityTest } from '../../tasks'

// One date of a frame

type FrameException = NonNullable<Frame['exceptions']>[string]

export function withFrameException(frame: Frame, date: string, exception: FrameException | undefined, now: Date) {
  const { [date]: _, ...others } = frame.exceptions ?? {}
  const exceptions = exception ? { ...others, [date]: exception } : others
  return stampSeries({ ...frame, exceptions, lastModified: stampAfter(now, frame.lastModified) }, frame, now)
}

/** The step of undo for what a date has just become, after it was `before`. */
export function frameDayStep(setFrames: SharedSetter<Frame[]>, id: string, date: string, before?: FrameException) {
  const find = () => setFrames.now().find(frame => frame.id === id)
  return undoStep(before, find()?.exceptions?.[date], exception => {
    setFrames(frames => changeRecord(frames, id, frame => withFrameException(frame, date, exception, new Date())))
    return find() !== undefined
  })
}

// What is over

/** Screens leave out what is over; it is deleted a week later. */
export const isFrameOver = ({ singleDate }: Frame, today: string) => singleDate !== undefined && singleDate < today

export const expiredFrames = (frames: Frame[], today: string) =>
  frames.filter(frame => isFrameOver(frame, addDays(today, -7)))

// What can be planned into a frame

interface CandidateOptions {
  dateStr: string
  isVisibleForUser?: VisibilityTest
  inboxTagFilter?: string[]
  inboxProjectFilter?: string[]
  applyInboxFilters?: boolean
  tagAffinity?: string[]
  affinityOnly?: boolean
}

/** Open tasks of the inbox, what is due on this date first. What is due on another date isn't meant for this one. */
export function frameScheduleCandidates(inbox: Task[], options: CandidateOptions): Task[] {
  const { dateStr, isVisibleForUser = () => true, applyInboxFilters = false, affinityOnly = false } = options
  const { inboxTagFilter = [], inboxProjectFilter = [], tagAffinity = [] } = options
  const projects = applyInboxFilters ? inboxProjectFilter : []
  const tagLists = [applyInboxFilters ? inboxTagFilter : [], affinityOnly ? tagAffinity : []]
  return inbox
    .filter(
      task =>
        isMainInboxTask(task) &&
        !task.completed &&
        !task.isExample &&
        (!task.deadline || task.deadline === dateStr) &&
        isVisibleForUser(task) &&
        (!projects.length || projects.includes(task.projectId ?? '')) &&
        tagLists.every(wanted => !wanted.length || extractTags(task.title).some(tag => wanted.includes(tag))),
    )
    .sort((a, b) => Number(!a.deadline) - Number(!b.deadline) || (b.priority ?? 0) - (a.priority ?? 0))
}
