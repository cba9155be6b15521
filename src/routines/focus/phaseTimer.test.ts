/*
 * Checks the timer as pure arithmetic on instants: each case passes in the moment, so none waits
 * or needs a fake clock. Phases are run through, paused, resumed and skipped, and then their place
 * in the round is read.
 */
import { expect, it } from 'vitest'
import {
  countdownText,
  cycleInRound,
  cycleStates,
  firstPhase,
  nextPhase,
  type PhaseTimer,
  passPhases,
  pausedTimer,
  resumedTimer,
  roundMs,
  secondsLeft,
  usualLengths,
  workedMinutes,
} from './phaseTimer'

const minute = 60_000
/**
 * Ten minutes before midnight UTC, so most cases run into the next day.
 */
const start = Date.parse('2026-03-28T23:50:00Z')
const at = (minutes: number) => start + minutes * minute
const first = firstPhase(usualLengths, start)
const pass = (timer: PhaseTimer, minutes: number) => passPhases(timer, usualLengths, at(minutes))

it('is right after an hour without a tick', () => {
  // Four phases take 25 + 5 + 25 + 5 = 60 minutes. Two minutes of the third work phase are over,
  // and 23 are left.
  const { timer, ended } = pass(first, 62)
  expect(ended.map(({ phase }) => phase)).toEqual(['work', 'shortBreak', 'work', 'shortBreak'])
  expect(timer).toMatchObject({ phase: 'work', cycleCount: 2 })
  expect([secondsLeft(timer, at(62)), workedMinutes(timer, at(62))]).toEqual([23 * 60, 2])
})

it('ends a phase at its instant, and never shows its last second twice', () => {
  expect(secondsLeft(first, at(25) - 1)).toBe(1)
  // 1 / minute is one millisecond, written in minutes.
  expect(pass(first, 25 - 1 / minute).ended).toEqual([])
  expect(pass(first, 25).timer).toMatchObject({ phase: 'shortBreak', endsAt: at(30) })
})

it('stands still while it is paused', () => {
  const paused = pausedTimer(first, at(10) + 400)
  expect(pass(paused, 600)).toEqual({ timer: paused, ended: [] })
  const resumed = resumedTimer(paused, at(600))
  // 15 minutes less 400 ms were left at the pause, and they now count from minute 600.
  expect(resumed.endsAt).toBe(at(615) - 400)
  // Skipping while paused gives the break its full length, but does not start it.
  expect(nextPhase(paused, usualLengths, at(600))).toMatchObject({ endsAt: null, leftMs: 5 * minute })
})

it('brings a long break after every fourth work phase', () => {
  const phases = [first]
  for (let count = 0; count < 9; count++) phases.push(nextPhase(phases.at(-1) as PhaseTimer, usualLengths, start))
  expect(phases.map(({ phase }) => phase).filter(phase => phase !== 'work')).toEqual([
    'shortBreak',
    'shortBreak',
    'shortBreak',
    'longBreak',
    'shortBreak',
  ])
  expect(phases.map(cycleInRound)).toEqual([1, 1, 2, 2, 3, 3, 4, 4, 1, 1])
  expect(cycleStates(phases[1] as PhaseTimer)).toEqual(['done', 'ahead', 'ahead', 'ahead'])
  // In the long break cycleCount is 4, and 4 % 4 = 0: the round already shows as empty.
  expect(cycleStates(phases[7] as PhaseTimer)).toEqual(['ahead', 'ahead', 'ahead', 'ahead'])
  expect(cycleStates(phases[8] as PhaseTimer)).toEqual(['running', 'ahead', 'ahead', 'ahead'])
  // 4 × 25 + 3 × 5 + 15 = 130.
  expect(roundMs(usualLengths)).toBe(130 * minute)
})

it.each([
  [0, '00:00'],
  [299, '04:59'],
  [7200, '120:00'],
])('writes %i seconds as %s', (seconds, text) => expect(countdownText(seconds)).toBe(text))
