/*
 * Checks `clockDial` by its numbers alone, without drawing anything: which buttons a ring has,
 * which one is chosen and where the hand ends.
 */
import { describe, expect, it } from 'vitest'
import { clockDial, otherHalf } from './clockDial'

/**
 * The hour ring of the smaller 24-hour face, unless `more` says otherwise.
 */
const dial = (hour: number, minute: number, more: Partial<Parameters<typeof clockDial>[0]> = {}) =>
  clockDial({ hour, minute, ring: 'hour', use24HourClock: true, isTablet: false, ...more })

const chosenOf = ({ buttons }: ReturnType<typeof clockDial>) =>
  buttons.filter(button => button.isChosen).map(({ label }) => label)
/**
 * Sine and cosine leave fractions that would defeat an exact comparison.
 */
const rounded = ({ x, y }: { x: number; y: number }) => [Math.round(x), Math.round(y)]

describe('the clock face', () => {
  it('has two rings of hours for the 24-hour clock', () => {
    const { buttons, hand } = dial(23, 10)
    expect(buttons.map(({ label }) => label).join(' ')).toBe(
      '12 1 2 3 4 5 6 7 8 9 10 11 00 13 14 15 16 17 18 19 20 21 22 23',
    )
    expect(chosenOf(dial(23, 10))).toEqual(['23'])
    // 23 stands at 330 degrees on the inner ring: from the centre at 120, 30 to the left and about
    // 52 up.
    expect(rounded(hand)).toEqual([90, 68])
    // Both point straight up, noon on the outer radius of 97 and midnight on the inner one of 60.
    expect(rounded(dial(12, 0).hand)).toEqual([120, 23])
    expect(rounded(dial(0, 0).hand)).toEqual([120, 60])
  })

  it('has the hours of the present half of the day for the 12-hour clock', () => {
    const halfDay = { use24HourClock: false }
    expect(chosenOf(dial(0, 0, halfDay))).toEqual(['12'])
    expect(chosenOf(dial(12, 30, halfDay))).toEqual(['12'])
    expect(dial(0, 0, halfDay).buttons.map(({ value }) => value)).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11])
    expect(
      dial(15, 0, halfDay)
        .buttons.map(({ value }) => value)
        .slice(0, 2),
    ).toEqual([12, 13])
    expect(otherHalf(12)).toBe(0)
    expect(otherHalf(11)).toBe(23)
  })

  it('points between the buttons at a minute that none of them has', () => {
    const minutes = dial(9, 7, { ring: 'minute', isTablet: true })
    expect(chosenOf(minutes)).toEqual([])
    // Minute 7 is at 42 degrees, between the buttons for 5 and 10.
    expect(rounded(minutes.hand)).toEqual([216, 55])
    expect(minutes.buttons[3]).toMatchObject({ value: 15, label: '15', size: 44, x: 254, y: 140 })
  })
})
