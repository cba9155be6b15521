import type { HyperZelvoSessionConfig } from '../../goals'

// What a date's session changes in its project.

/** How a session went. */
export interface SessionFigures {
  tasksCompleted: number
  tasksTotal: number
  elapsedSeconds: number
  cycleCount: number
}

/** A date is completed once: the same record comes back. */
export function withCompletion(
  config: HyperZelvoSessionConfig,
  date: string,
  figures: SessionFigures,
  now: Date,
): HyperZelvoSessionConfig {
  const { completions = [] } = config
  if (completions.some(completion => completion.date === date)) return config
  return { ...config, completions: [...completions, { date, completedAt: now.toISOString(), ...figures }] }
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
