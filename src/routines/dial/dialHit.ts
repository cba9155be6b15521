import { dialLength, frameOutline, minutesApart, routineLane, taskLane } from './dialGeometry'
import { type DialItem, type FrameItem, isFrame, isRoutine } from './dialItems'

// Which item is meant by a point on the dial.

type TimedItem = Exclude<DialItem, FrameItem>

interface DialSpot {
  /** From the centre, in units of the drawing. */
  radius: number
  minute: number
}

/** Of a point that lies so far from the centre, in units of the drawing. */
export const spotOf = (right: number, down: number): DialSpot => ({
  radius: Math.hypot(right, down),
  minute: ((Math.atan2(right, -down) / (2 * Math.PI) + 1) % 1) * dialLength,
})

/** In pixels. What is shorter can be hit beside itself: five minutes are two pixels on a phone. */
const leastLength = 22
const frameReach = 6
/** A routine is a thin line; in units. */
const routineReach = 8

export function itemAt(items: DialItem[], { radius, minute }: DialSpot, dialPx: number): DialItem | null {
  const pixel = 1000 / dialPx
  const minuteLength = (2 * Math.PI * radius) / dialLength

  /** 0 in the middle of an item, 1 at its edge: where several could be meant, a small one is closer than a large one. */
  function distance(item: TimedItem) {
    const [inner, outer] = isRoutine(item) ? routineLane(item) : taskLane(item)
    const halfWidth = (outer - inner) / 2 + (isRoutine(item) ? routineReach : 0)
    const halfLength = Math.max(item.endMin - item.startMin, (leastLength * pixel) / minuteLength) / 2
    const alongItem = minutesApart(minute, (item.startMin + item.endMin) / 2) / halfLength
    return Math.max(alongItem, Math.abs(radius - (inner + outer) / 2) / halfWidth)
  }
  /** From the line around a frame, in pixels. */
  function distanceFromLine({ startMin, endMin, depth }: FrameItem) {
    const { inner, outer } = frameOutline(depth, dialPx)
    const [alongLine, acrossLine] = [
      Math.max(startMin - minute, minute - endMin) * minuteLength,
      Math.max(inner - radius, radius - outer),
    ]
    const isInside = alongLine <= 0 && acrossLine <= 0
    const apart = isInside
      ? -Math.max(alongLine, acrossLine)
      : Math.hypot(Math.max(0, alongLine), Math.max(0, acrossLine))
    return apart / pixel
  }
  return (
    closest(
      items.filter((item): item is TimedItem => !isFrame(item)),
      distance,
      1,
    ) ?? closest(items.filter(isFrame), distanceFromLine, frameReach)
  )
}

function closest<Item>(items: Item[], distance: (item: Item) => number, most: number): Item | null {
  const near = items.map(item => ({ item, apart: distance(item) })).filter(({ apart }) => apart <= most)
  return near.sort((a, b) => a.apart - b.apart)[0]?.item ?? null
}
