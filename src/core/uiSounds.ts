/*
 * Describes short sounds as plain data and plays nothing itself. Each sound is a list of voices,
 * and a voice gives its frequency and loudness as steps: a value, the time at which it is reached,
 * and the kind of ramp that leads there. Small helpers build the steps and wrap them into single
 * voices or runs of notes, from which the two tables of named sounds are made. The names that a
 * player may ask for are derived from the keys of these tables.
 */
import type { SoundStep, Voice } from '../platform/soundOutput'

// The interface tones and the phase sounds of focus mode, as data.

const set = (value: number, at = 0): SoundStep => ({ value, at })
/**
 * An exponential ramp can't arrive at zero, so fading sounds end at a small value such as 0.001.
 */
const curve = (value: number, at: number): SoundStep => ({ value, at, ramp: 'exponential' })
const line = (value: number, at: number): SoundStep => ({ value, at, ramp: 'linear' })

/** A loudness that dies away until the voice stops. */
const fade = (from: number, until: number, to = 0.001) => [set(from), curve(to, until)]

const one = (voice: Omit<Voice, 'start'>): Voice[] => [{ start: 0, ...voice }]

/**
 * Pitch and start are left out, since `notes` fills them in: `reminder` begins its three bells at
 * 0, 0.15 and 0.3, so the last one stops at 0.9.
 */
type Note = Pick<Voice, 'wave' | 'gain' | 'stop'>

/** The same note at several pitches, one beginning after the other. */
const notes = (pitches: number[], step: number, note: Note): Voice[] =>
  pitches.map((pitch, index) => ({ ...note, start: index * step, frequency: [set(pitch)] }))

const soft: Note = { wave: 'triangle', gain: fade(0.12, 0.1), stop: 0.1 }
const bright: Note = { wave: 'sine', gain: [set(0), line(0.1, 0.03), curve(0.001, 0.12)], stop: 0.12 }
/**
 * The second 0.18 holds the loudness until 0.25. Without it, the fall would begin right after the
 * rise, at 0.05.
 */
const bell: Note = { wave: 'sine', gain: [set(0), line(0.18, 0.05), set(0.18, 0.25), curve(0.001, 0.6)], stop: 0.6 }
const buzz: Note = { wave: 'square', gain: fade(0.12, 0.1), stop: 0.1 }

export const uiTones = {
  pop: one({
    wave: 'sine',
    frequency: [set(880), curve(1200, 0.05), curve(600, 0.12)],
    gain: fade(0.12, 0.15),
    stop: 0.15,
  }),
  swoosh: notes([659, 494], 0.09, soft),
  slide: one({ wave: 'sine', frequency: [set(500), curve(300, 0.2)], gain: fade(0.1, 0.25), stop: 0.25 }),
  drop: one({ wave: 'triangle', frequency: [set(150), curve(80, 0.1)], gain: fade(0.15, 0.15), stop: 0.15 }),
  tick: one({ wave: 'noise', length: 0.015, quality: 5, frequency: [set(3000)], gain: fade(0.06, 0.015), stop: 0.02 }),
  crumple: one({
    wave: 'noise',
    length: 0.2,
    quality: 1,
    frequency: [set(2000), curve(400, 0.2)],
    gain: fade(0.12, 0.2),
    stop: 0.2,
  }),
  click: one({ wave: 'square', frequency: [set(1000)], gain: fade(0.1, 0.03), stop: 0.04 }),
  spotlight: notes([784, 988], 0.07, bright),
  restore: one({ wave: 'triangle', frequency: [set(300), curve(600, 0.1)], gain: fade(0.12, 0.15), stop: 0.15 }),
  undo: notes([494, 659], 0.09, soft),
  reminder: notes([523, 659, 784], 0.15, bell),
  error: notes([150, 120], 0.12, buzz),
}

export const focusTones = {
  work: one({ wave: 'sine', frequency: [set(523), line(659, 0.4)], gain: fade(0.3, 0.5, 0.01), stop: 0.5 }),
  break: one({ wave: 'sine', frequency: [set(659), line(523, 0.5)], gain: fade(0.3, 0.6, 0.01), stop: 0.6 }),
  // Three voices that begin one after the other and end together.
  complete: [523, 659, 784].map((pitch, index): Voice => {
    // Times inside a voice count from its own start, so a later voice gets a shorter life: the
    // starts 0, 0.1 and 0.2 go with the stops 0.8, 0.7 and 0.6, and all end at 0.8.
    const start = index * 0.1
    const gain = [set(0), line(0.2, 0.05), curve(0.01, 0.7 - start)]
    return { wave: 'sine', start, frequency: [set(pitch)], gain, stop: 0.8 - start }
  }),
}

/**
 * Taken from the table's keys, so a tone added there is a valid name at once.
 */
export type UISound = keyof typeof uiTones
export type FocusSound = keyof typeof focusTones
export type PlayUISound = (name: UISound) => void
