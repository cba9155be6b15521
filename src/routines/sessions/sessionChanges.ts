import type { HyperZelvoSessionConfig } from '../../goals'
import type { VisibilityTest } from '../../tasks'
import { completionOn } from './hyperZelvoSessions'

// What a date's session changes in its project.

/** How a session went. */
export interface SessionFigures {
  tasksCompleted: number
  tasksTotal: number
  elapsedSeconds: number
  cycleCount: number
}

/** A date is completed once: the same record comes back. `own`: for whom alone it is over. */
export function withCompletion(
  config: HyperZelvoSessionConfig,
  date: string,
  figures: SessionFigures,
  now: Date,
  { isVisibleForUser, own = [] }: { isVisibleForUser?: VisibilityTest; own?: string[] } = {},
): HyperZelvoSessionConfig {
  if (completionOn(config, date, isVisibleForUser)) return config
  const completion = { date, completedAt: now.toISOString(), ...figures }
  return {
    ...config,
    completions: [...(config.completions ?? []), { ...completion, ...(own.length && { assignedUserSyncIds: own }) }],
  }
}

export const withSessionTime = (
  config: HyperZelvoSessionConfig,
  date: string,
  { time, duration }: { time: string; duration: number },
): HyperZelvoSessionConfig => ({
  ...config,
  scheduledTimeOverrides: { ...config.scheduledTimeOverrides, [date]: time },
  scheduledDurationOverrides: { ...config.scheduledDurationOverrides, [date]: duration },
})

/** Of a weekly session only this date. */
export function withoutSession(config: HyperZelvoSessionConfig, date: string): HyperZelvoSessionConfig {
  if (config.isRecurring === false) return { ...config, enabled: false }
  return { ...config, skippedDates: [...new Set([...(config.skippedDates ?? []), date])] }
}
