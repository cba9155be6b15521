import type { DailyNotes } from '../../tasks'

/** The planner's data as they travel to other devices: plain JSON, one key for each thing that a feature keeps. */
export type SyncData = { [key: string]: unknown }

export const notesOf = (data: SyncData) => (data.dailyNotes ?? {}) as DailyNotes

/** Keys that each device has for itself. They travel, but are never taken from another device. */
const ownKeys = [
  'minimizedSections',
  'use24HourClock',
  'weatherZip',
  'weatherTempUnit',
  'multiUserEnabled',
  'obsidianConfig',
]
/** In a household, each of these is the user's own. */
export const ownKeysInHousehold = [
  'habitsEnabled',
  'routinesEnabled',
  'goalsProjectsEnabled',
  'syncUrl',
  'taskCalendarUrl',
  'icsCalendars',
  'obsidianCompletionDates',
]

/** The key that says when the setting under this key was last changed. */
export const stampKeyOf = (key: string) => `${key}UpdatedAt`

export const deviceLocalKeysOf = ({ multiUserEnabled }: SyncData): string[] =>
  [...ownKeys, ...(multiUserEnabled === true ? ownKeysInHousehold : [])].flatMap(key => [key, stampKeyOf(key)])
