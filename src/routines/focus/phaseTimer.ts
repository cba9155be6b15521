// Phases of work and breaks that follow each other, for focus mode and for the sessions of projects. A phase ends at an
// instant; what is left of it is computed. So a timer is right however long nobody has looked at it.

export type FocusPhase = 'work' | 'shortBreak' | 'longBreak'

/** In minutes. */
export type PhaseLengths = Record<FocusPhase, number>

export const usualLengths: PhaseLengths = { work: 25, shortBreak: 5, longBreak: 15 }

const minuteMs = 60_000
const cyclesInRound = 4

export interface PhaseTimer {
  phase: FocusPhase
  /** Work phases that have ended or were skipped. */
  cycleCount: number
  lengthMs: number
  /** In milliseconds since 1970; null while the timer is paused. */
  endsAt: number | null
  /** What was left at the pause. */
  leftMs: number
}

function phaseFrom(phase: FocusPhase, cycleCount: number, lengths: PhaseLengths, start: number): PhaseTimer {
  const lengthMs = lengths[phase] * minuteMs
  return { phase, cycleCount, lengthMs, endsAt: start + lengthMs, leftMs: lengthMs }
}

export const firstPhase = (lengths: PhaseLengths, now: number) => phaseFrom('work', 0, lengths, now)

const msLeft = ({ endsAt, leftMs }: PhaseTimer, now: number) => (endsAt === null ? leftMs : Math.max(0, endsAt - now))

export const secondsLeft = (timer: PhaseTimer, now: number) => Math.ceil(msLeft(timer, now) / 1000)

/** Of a work phase, how much has been worked. */
export const workedMinutes = (timer: PhaseTimer, now: number) =>
  timer.phase === 'work' ? (timer.lengthMs - msLeft(timer, now)) / minuteMs : 0

export function pausedTimer(timer: PhaseTimer, now: number): PhaseTimer {
  return { ...timer, endsAt: null, leftMs: msLeft(timer, now) }
}

export function resumedTimer(timer: PhaseTimer, now: number): PhaseTimer {
  return { ...timer, endsAt: now + msLeft(timer, now) }
}

/** The phase that follows, from a moment on. A paused timer stays paused. */
export function nextPhase(timer: PhaseTimer, lengths: PhaseLengths, start: number): PhaseTimer {
  const next = () => {
    if (timer.phase !== 'work') return phaseFrom('work', timer.cycleCount, lengths, start)
    const cycleCount = timer.cycleCount + 1
    return phaseFrom(cycleCount % cyclesInRound === 0 ? 'longBreak' : 'shortBreak', cycleCount, lengths, start)
  }
  return timer.endsAt === null ? pausedTimer(next(), start) : next()
}

/** Goes through every phase that has ended by now, however many. */
export function passPhases(timer: PhaseTimer, lengths: PhaseLengths, now: number) {
  const ended: PhaseTimer[] = []
  let present = timer
  while (present.endsAt !== null && present.endsAt <= now) {
    ended.push(present)
    present = nextPhase(present, lengths, present.endsAt)
  }
  return { timer: present, ended }
}

/** A gap this long between two ticks means that nobody was there: a computer asleep over night has not worked. */
export const roundMs = ({ work, shortBreak, longBreak }: PhaseLengths) =>
  (cyclesInRound * work + (cyclesInRound - 1) * shortBreak + longBreak) * minuteMs

/** Which of the four cycles a phase belongs to, from 1; a break belongs to the work that it follows. */
export const cycleInRound = ({ phase, cycleCount }: PhaseTimer) =>
  (((phase === 'work' ? cycleCount : cycleCount - 1) + cyclesInRound) % cyclesInRound) + 1

/** The four cycles of the round as they stand. */
export const cycleStates = ({ phase, cycleCount }: PhaseTimer) =>
  Array.from({ length: cyclesInRound }, (_, cycle) => {
    if (cycle < cycleCount % cyclesInRound) return 'done'
    return cycle === cycleCount % cyclesInRound && phase === 'work' ? 'running' : 'ahead'
  })

/** "04:59" */
export const countdownText = (seconds: number) =>
  [Math.floor(seconds / 60), seconds % 60].map(part => String(part).padStart(2, '0')).join(':')
