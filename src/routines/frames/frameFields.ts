import type { TFunction } from 'i18next'
import { type Frame, type FrameInstance, frameAppliesOn } from '../../lib/busyTime'
import { changedFields } from '../../lib/changedFields'
import { weekdayOfDate } from '../../lib/civilDate'
import { weekdayName } from '../../lib/dateLabels'
import { frameColorPalette } from '../../lib/taskColors'

export type FrameFields = Required<
  Pick<Frame, 'label' | 'days' | 'start' | 'end' | 'color' | 'tagAffinity' | 'energyLevel' | 'enabled'>
> & { bufferMinutes: number } & Pick<Frame, 'singleDate'>

/** A frame without an id is new. */
export type FrameToSave = Omit<Frame, 'id'> & Partial<Pick<Frame, 'id'>>

export const fieldsOfFrame = (frame?: Frame): FrameFields => ({
  label: frame?.label ?? '',
  days: frame?.days ?? [1, 2, 3, 4, 5],
  start: frame?.start ?? '09:00',
  end: frame?.end ?? '12:00',
  color: frame?.color ?? 'bg-indigo-200',
  tagAffinity: frame?.tagAffinity ?? [],
  energyLevel: frame?.energyLevel ?? 'medium',
  bufferMinutes: frame?.bufferMinutes ?? 5,
  enabled: frame?.enabled ?? true,
  singleDate: frame?.singleDate,
})

/** The first colour that the day's frames leave free. */
export const freeFrameColor = (frames: Pick<Frame, 'color'>[]): string =>
  (frameColorPalette.find(({ class: color }) => !frames.some(frame => frame.color === color)) ?? frameColorPalette[0])
    .class

/**
 * What was typed, on the frame as it is now: the rest may have changed since the form opened. One that is gone comes back
 * as a new one, as its id is deleted on every device.
 */
export function withTypedFields(frames: Frame[], opened: Frame | undefined, typed: FrameFields): FrameToSave {
  const fields = { ...typed, label: typed.label.trim() }
  const present = frames.find(({ id }) => id === opened?.id)
  if (!present) return { ...opened, exceptions: opened?.exceptions ?? {}, ...fields, id: undefined }
  const changes = changedFields(fieldsOfFrame(opened), fields)
  const { start, end, days, singleDate } = fields
  return {
    ...present,
    ...changes,
    // Chosen for each other.
    ...((changes.start || changes.end) && { start, end }),
    ...((changes.days || 'singleDate' in changes) && { days, singleDate }),
  }
}

type Span = Pick<Frame, 'start' | 'end'>

const overlaps = (a: Span, b: Span) => a.start < b.end && a.end > b.start

/** Why a frame can't be saved; "" when it can. */
export function validateFrame(frame: FrameToSave, frames: Frame[], t: TFunction, language: string): string {
  const { singleDate, days } = frame
  if (!frame.label) return t('frames.nameRequired')
  if (!singleDate && !days.length) return t('frames.dayRequired')
  if (frame.start >= frame.end) return t('frames.endAfterStart')
  for (const other of frames) {
    if (other.id === frame.id || !other.enabled || !overlaps(frame, other)) continue
    if (singleDate) {
      if (frameAppliesOn(other, singleDate, weekdayOfDate(singleDate) ?? -1)) {
        return t('frames.overlap', { frame: other.label })
      }
      continue
    }
    const common = days.filter(day => other.days.includes(day)).map(day => weekdayName(day, 'short', language))
    if (common.length) return t('frames.overlapOnDays', { frame: other.label, days: common.join(t('common.comma')) })
  }
  return ''
}

/** The same for a frame of one day, beside those that this day has. */
export function validateFrameOnDay(frame: Pick<Frame, 'label'> & Span, instances: FrameInstance[], t: TFunction) {
  if (!frame.label) return t('frames.nameRequired')
  if (frame.start >= frame.end) return t('frames.endAfterStart')
  const other = instances.find(instance => overlaps(frame, instance))
  return other ? t('frames.overlap', { frame: other.label }) : ''
}
