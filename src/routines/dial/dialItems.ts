import type { InLane, MinuteSpan } from '../../lib/packLanes'
import type { DialBlock, FrameRing, RoutineBar } from './dialBlocks'

// What can be chosen on the dial, and what is chosen when nobody has.

/** Shorter ones could not be hit. */
const shortestFrame = 10

export type FrameItem = FrameRing & { isFrame: true; title: string }
export type BlockItem = InLane<DialBlock>
export type RoutineItem = InLane<RoutineBar>
export type DialItem = BlockItem | RoutineItem | FrameItem

export const isFrame = (item: DialItem): item is FrameItem => 'isFrame' in item
export const isRoutine = (item: DialItem): item is RoutineItem => 'isRoutine' in item

const byTime = (a: MinuteSpan, b: MinuteSpan) => a.startMin - b.startMin || a.endMin - b.endMin

export const frameItems = (frames: FrameRing[]): FrameItem[] =>
  frames
    .filter(({ startMin, endMin }) => endMin - startMin >= shortestFrame)
    .map(frame => ({ ...frame, id: `frame-${frame.id}-${frame.startMin}`, title: frame.name, isFrame: true }))

export const selectableItems = (...items: DialItem[][]): DialItem[] => items.flat().sort(byTime)

const holds = ({ startMin, endMin }: MinuteSpan, minute: number) => startMin <= minute && minute < endMin

/** What goes on at a minute, of several what began last; else what comes next. */
export function itemNowOrNext<Item extends MinuteSpan>(items: Item[], minute: number) {
  const present = items
    .filter(item => holds(item, minute))
    .sort(byTime)
    .at(-1)
  if (present) return { item: present, isNow: true }
  const next = items.filter(item => item.startMin > minute).sort(byTime)[0]
  return next ? { item: next, isNow: false } : null
}

/** `minute` is null on another day than today. */
export const defaultItem = (items: DialItem[], minute: number | null): DialItem | null =>
  (minute === null ? items[0] : (itemNowOrNext(items, minute)?.item ?? items.at(-1))) ?? null

export function stepItem(items: DialItem[], id: DialItem['id'] | undefined, step: 1 | -1): DialItem | null {
  const place = items.findIndex(item => item.id === id)
  if (place < 0) return (step > 0 ? items[0] : items.at(-1)) ?? null
  return items[Math.min(items.length - 1, Math.max(0, place + step))] ?? null
}

/** The innermost frame at a minute. */
export const frameAt = (frames: FrameRing[], minute: number): FrameRing | undefined =>
  frames
    .filter(frame => holds(frame, minute))
    .sort((a, b) => a.depth - b.depth || a.startMin - b.startMin)
    .at(-1)

export const freeMinutesFrom = (frame: FrameRing, minute: number): number =>
  frame.slots.reduce((sum, slot) => sum + Math.max(0, slot.endMin - Math.max(slot.startMin, minute)), 0)
