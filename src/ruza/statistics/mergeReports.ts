import { doProgresses } from '../records'
import { countEach, type RuzaDayReport } from './dayReport'

type Figures = number | null | { [name: string]: Figures }

/** What neither side knows stays unknown. */
function combined(a: Figures, b: Figures, combine: (a: number, b: number) => number): Figures {
  if (a === null || b === null) return a ?? b
  if (typeof a === 'number' || typeof b === 'number') return combine(Number(a), Number(b))
  const entries = Object.entries(a).map(([name, value]) => [name, combined(value, b[name] ?? null, combine)])
  return Object.fromEntries(entries)
}

const byId = <Item extends { id: string }>(items: Item[]) => items.map(item => [item.id, item] as const)

export type RuzaScopeReport = ReturnType<ReturnType<typeof createRuzaTotal>['report']>

/** Takes in the reports of several days, one by one, all of them from one state of the ledger. */
export function createRuzaTotal(first: RuzaDayReport) {
  let { sums, peaks, gapMinutes } = first
  // A Do that lies on several days counts once, and so do the attempts at one plan.
  const records = new Map(byId(first.executionRecords))
  const groups = new Map(byId(first.executionGroups))
  const idlePlanEnds = first.idlePlanEnds && [...first.idlePlanEnds]

  function add(day: RuzaDayReport) {
    sums = combined(sums, day.sums, (a, b) => a + b) as typeof sums
    peaks = combined(peaks, day.peaks, Math.max) as typeof peaks
    // The sessions of two days can belong to one plan.
    gapMinutes = null
    for (const [id, record] of byId(day.executionRecords)) records.set(id, record)
    for (const [id, group] of byId(day.executionGroups)) groups.set(id, group)
    idlePlanEnds?.push(...(day.idlePlanEnds ?? []))
  }

  function report() {
    const [dos, attempts] = [[...records.values()], [...groups.values()]]
    const progresses = dos.map(({ progress }) => progress)
    const contexts = attempts.map(({ context }) => context)
    return {
      invalidCount: first.invalidCount,
      ...sums,
      ...peaks,
      gapMinutes,
      idlePlanEnds,
      doCount: dos.length,
      inferredCount: dos.filter(({ isInferred }) => isInferred).length,
      progress: countEach(doProgresses, progresses),
      single: attempts.filter(({ attemptCount }) => attemptCount === 1).length,
      split: attempts.filter(({ attemptCount }) => attemptCount > 1).length,
      contexts: countEach(['planned', 'noPlan', 'unknown'], contexts),
    }
  }
  return { add, report }
}
