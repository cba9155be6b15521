/*
 * Holds the fixed colours of the dial and softens the users' own colours for it, with frames
 * greyer and darker than tasks.
 */
import { softenColorHex } from '../softenColor'

/** The dial is always as dark as the night. */
export const dialColors = {
  now: '#fe8b00',
  effort: '#93c5fd',
  restore: '#5eead4',
  sleep: '#c4b5fd',
  unblocked: '#9ca3af',
  routines: '#5eead4',
  focus: '#ffffff',
  daylight: '#fcd34d',
  moonlight: '#cbd5e1',
  sun: '#fbbf24',
  alarm: '#38bdf8',
  frames: '#c8c8d2',
}

export const taskTone = (colorHex: string) => softenColorHex(colorHex, 0.5, 0.73)
/**
 * '#3b82f6' becomes '#8398b9' here, but '#98b2dd' as a task.
 */
export const frameTone = (colorHex: string) => softenColorHex(colorHex, 0.28, 0.62)
