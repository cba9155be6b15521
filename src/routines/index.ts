export type { HyperZelvoSessionConfig } from '../goals'
export { type BucketConfig, normalizeBucketConfig, withBucketChanges } from './bucket/bucketConfig'
export { armLocalEditGuard, isLocalEditGuardActive } from './day/dayReset'
export { routineDefinitionsKind, type TodayRoutine, todayRoutineKind } from './day/routines'
export { useRoutines } from './day/useRoutines'
export { type DialAlarm, readDialAlarm, readNextAlarm } from './dial/alarm'
export { endMinuteOf, summarizeDayMinutes, timedItems } from './dial/dayMinutes'
export { withFreeSlots } from './dial/dialFrames'
export { dialKeys } from './dial/dialKeys'
export { buildDialModel } from './dial/dialModel'
export { readWeatherCoords } from './dial/place'
export { buildDaySky } from './dial/sky'
export type { Place } from './dial/sunMoon'
export { useDayDial } from './dial/useDayDial'
export { secondsLeft } from './focus/phaseTimer'
export { type FocusLog, focusLogKind, useFocusLog } from './focus/useFocusLog'
export type { PhaseClock } from './focus/usePhaseTimer'
export { FramesButton } from './frames/FramesButton'
export { expiredFrames, frameDayStep, withFrameException } from './frames/frameRules'
export { useDayFrames } from './frames/useDayFrames'
export { useFrames } from './frames/useFrames'
export { HabitMiniRing } from './habits/HabitMiniRing'
export { HabitRing } from './habits/HabitRing'
export { habitIconMap } from './habits/habitIcons'
export {
  type Habit,
  type HabitFields,
  type HabitLogs,
  habitCount,
  habitKind,
  habitLogsKind,
  habitOn,
  habitsOn,
  isHabitMet,
  withHabitCount,
} from './habits/habits'
export { isAutoSynced, isSyncPaused } from './habits/healthImport'
export { habitColor, habitRing } from './habits/ringLook'
export { useHabitEdits } from './habits/useHabitEdits'
export { useHabits } from './habits/useHabits'
export { dueHyperZelvoSessions, openSessionItems, sessionItem, sessionTaskCount } from './sessions/dueSessions'
export { hyperZelvoIcon } from './sessions/hyperZelvoIcons'
export {
  completionOn,
  type HyperZelvoSession,
  hyperZelvoSessionsForDate,
  isHyperZelvoSessionReachable,
  lastDatesOf,
  nextHyperZelvoSession,
  sessionConfigOf,
  sessionSpan,
} from './sessions/hyperZelvoSessions'
export type { ProjectSession } from './sessions/runningSession'
export { useFocusScreens } from './useFocusScreens'
