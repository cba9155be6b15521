export type { HyperZelvoSessionConfig } from '../goals'
export { type BucketConfig, normalizeBucketConfig, withBucketChanges } from './bucketConfig'
export { armLocalEditGuard, isLocalEditGuardActive } from './dayReset'
export { type DialAlarm, readDialAlarm, readNextAlarm } from './dial/alarm'
export { endMinuteOf, summarizeDayMinutes, timedItems } from './dial/dayMinutes'
export { withFreeSlots } from './dial/dialFrames'
export { buildDialModel } from './dial/dialModel'
export { readWeatherCoords } from './dial/place'
export { buildDaySky } from './dial/sky'
export type { Place } from './dial/sunMoon'
export { dueHyperZelvoSessions, sessionItem, sessionTaskCount } from './dueSessions'
export { FramesButton } from './frames/FramesButton'
export { frameDayStep, withFrameException } from './frames/frameRules'
export { useFrames } from './frames/useFrames'
export { HabitMiniRing } from './HabitMiniRing'
export { HabitRing } from './HabitRing'
export { habitIconMap } from './habitIcons'
export {
  type Habit,
  type HabitFields,
  type HabitLogs,
  type HabitStreak,
  habitCount,
  habitKind,
  habitLogsKind,
  habitOn,
  habitsOn,
  isHabitMet,
} from './habits'
export { hyperZelvoIcon } from './hyperZelvoIcons'
export {
  type HyperZelvoSession,
  hyperZelvoSessionsForDate,
  isHyperZelvoSessionReachable,
  nextHyperZelvoSession,
  sessionConfigOf,
  sessionSpan,
} from './hyperZelvoSessions'
export { habitColor, habitRing } from './ringLook'
export { type RoutineBucket, type RoutineDefinitions, routineDefinitionsKind, type TodayRoutine } from './routines'
export { type FocusLog, type FocusLogEntry, focusLogKind, useFocusLog } from './useFocusLog'
export { useHabits } from './useHabits'
export { useRoutines } from './useRoutines'
