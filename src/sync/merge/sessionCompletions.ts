import type { Project } from '../../goals'

type WithSessions = Pick<Project, 'hyperzelvo'>

const completionsOf = ({ hyperzelvo }: WithSessions) => hyperzelvo?.completions ?? []

/** One of two copies of a project, with the sessions that only the other knows as done: nobody can take one back. */
export function withAllCompletions<Plan extends WithSessions>(project: Plan, other: WithSessions): Plan {
  const { hyperzelvo } = project
  const own = completionsOf(project)
  const nameOf = ({ date, assignedUserSyncIds }: (typeof own)[number]) => String([date, ...(assignedUserSyncIds ?? [])])
  const known = new Set(own.map(nameOf))
  const missing = completionsOf(other).filter(completion => !known.has(nameOf(completion)))
  if (!hyperzelvo || missing.length === 0) return project
  return { ...project, hyperzelvo: { ...hyperzelvo, completions: [...own, ...missing] } }
}
