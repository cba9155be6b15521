import { minutesToTime } from '../../lib/civilDate'

// The face of the clock on which a time is picked. Angles run clockwise from its top.

export type ClockRing = 'hour' | 'minute'

interface ClockDialInput {
  hour: number
  minute: number
  ring: ClockRing
  use24HourClock: boolean
  isTablet: boolean
}

interface DialPoint {
  x: number
  y: number
}

interface DialButton extends DialPoint {
  value: number
  label: string
  size: number
  isChosen: boolean
  /** Stands on the smaller ring of the afternoon hours. */
  isInner: boolean
}

const tabletSizes = { diameter: 280, outer: { radius: 114, button: 44 }, inner: { radius: 71, button: 36 } }
const otherSizes = { diameter: 240, outer: { radius: 97, button: 36 }, inner: { radius: 60, button: 28 } }

const positions = Array.from({ length: 12 }, (_, position) => position)
const twoDigits = (value: number) => String(value).padStart(2, '0')

/** 12 for midnight and noon. */
export const hourOnFace = (hour: number) => hour % 12 || 12

/** The same hour of the other half of the day. */
export const otherHalf = (hour: number) => (hour + 12) % 24

export const clockTime = (hour: number, minute: number) => minutesToTime(hour * 60 + minute)

/** The buttons of the ring that is showing, the inner one with them, and where the hand ends. */
export function clockDial({ hour, minute, ring, use24HourClock, isTablet }: ClockDialInput) {
  const { diameter, outer, inner } = isTablet ? tabletSizes : otherSizes
  const chosen = ring === 'hour' ? hour : minute

  const pointAt = (degrees: number, isInner: boolean): DialPoint => {
    const angle = ((degrees - 90) * Math.PI) / 180
    const { radius } = isInner ? inner : outer
    return { x: diameter / 2 + radius * Math.cos(angle), y: diameter / 2 + radius * Math.sin(angle) }
  }
  const buttonAt = (position: number, value: number, label: string, isInner = false): DialButton => ({
    ...pointAt(position * 30, isInner),
    value,
    label,
    size: (isInner ? inner : outer).button,
    isChosen: value === chosen,
    isInner,
  })

  if (ring === 'minute') {
    return {
      diameter,
      buttons: positions.map(position => buttonAt(position, position * 5, twoDigits(position * 5))),
      hand: pointAt(minute * 6, false),
    }
  }
  const afternoon = hour < 12 ? 0 : 12
  const buttons = positions.map(position =>
    buttonAt(position, use24HourClock ? position || 12 : position + afternoon, String(position || 12)),
  )
  const innerButtons = positions.map(position => {
    const value = position ? position + 12 : 0
    return buttonAt(position, value, twoDigits(value), true)
  })
  const isHandInner = use24HourClock && (hour === 0 || hour > 12)
  return {
    diameter,
    buttons: use24HourClock ? [...buttons, ...innerButtons] : buttons,
    hand: pointAt(hour * 30, isHandInner),
  }
}
