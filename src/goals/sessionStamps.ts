import { isLaterStamp } from '../lib/mergeStamp'
import { stampSeries, withLaterRuleAndDays } from '../lib/ruleAndDays'
import type { HyperZelvoSessionConfig, Project } from './records'

type WithSessions = Partial<Pick<Project, 'hyperzelvo' | 'exceptionStamps' | 'ruleChangedAt'>>

interface SessionDay {
  time?: string
  duration?: number
  isSkipped: boolean
}

/** The sessions of a project in the form of a series, without what was done. */
function asSeries({ hyperzelvo, exceptionStamps, ruleChangedAt }: WithSessions) {
  const {
    scheduledTimeOverrides: times,
    scheduledDurationOverrides: durations,
    skippedDates,
    completions: _,
    ...recurrence
  } = hyperzelvo ?? {}
  const exceptions: Record<string, SessionDay> = {}
  for (const date of [...Object.keys({ ...times, ...durations }), ...(skippedDates ?? [])])
    exceptions[date] = {
      time: times?.[date],
      duration: durations?.[date],
      isSkipped: skippedDates?.includes(date) ?? false,
    }
  return { recurrence, ruleChangedAt, exceptions, exceptionStamps }
}

/** The project with the moment at which each date of its sessions, and their rule, was last changed. */
export function stampSessions<Plan extends WithSessions>(project: Plan, before: WithSessions, now: Date): Plan {
  if (project.hyperzelvo === before.hyperzelvo) return project
  const { exceptionStamps, ruleChangedAt } = stampSeries(asSeries(project), asSeries(before), now)
  return { ...project, exceptionStamps, ruleChangedAt }
}

/** One of two copies of a project, with what was changed later in the sessions of the other. */
export function withLaterSessions<Plan extends WithSessions>(project: Plan, other: WithSessions): Plan {
  const { hyperzelvo } = project
  if (!hyperzelvo || !other.hyperzelvo) {
    // Switched on or off on one device alone: there are no days to join.
    const { exceptionStamps, ruleChangedAt } = other
    return isLaterStamp(ruleChangedAt, project.ruleChangedAt)
      ? { ...project, hyperzelvo: other.hyperzelvo, exceptionStamps, ruleChangedAt }
      : project
  }
  const own = asSeries(project)
  const joined = withLaterRuleAndDays(own, asSeries(other))
  if (joined === own) return project
  const { recurrence, ruleChangedAt, exceptions, exceptionStamps } = joined
  const days = Object.entries(exceptions)
  const valuesOf = (field: 'time' | 'duration') =>
    Object.fromEntries(days.flatMap(([date, { [field]: value }]) => (value === undefined ? [] : [[date, value]])))
  const sessions = {
    ...recurrence,
    completions: hyperzelvo.completions,
    scheduledTimeOverrides: valuesOf('time'),
    scheduledDurationOverrides: valuesOf('duration'),
    skippedDates: days.flatMap(([date, { isSkipped }]) => (isSkipped ? date : [])).sort(),
  } as HyperZelvoSessionConfig
  return { ...project, hyperzelvo: sessions, exceptionStamps, ruleChangedAt }
}
