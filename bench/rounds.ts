import type { Bench, Tab } from './tab'
import { type Step, traceSteps } from './trace'

interface Rounds<T> {
  /** How many times the page is slowed. */
  rate: number
  round(tab: Tab, count: number): Promise<T>
  /** What the limits say of these rounds, which stand by tab. */
  answersOf(results: T[][], rate: number): boolean[]
  most?: number
}

/** Where a figure is one step of a round: a collection of garbage takes as long as the step, and may fall to three of five. */
export const manyRounds = 11
const fewest = 3

/** By every second round and by the others, all limits are held: only what is missed can change as the page warms up. */
function isSettled<T>(results: T[][], { rate, answersOf }: Pick<Rounds<T>, 'rate' | 'answersOf'>) {
  const halves = [0, 1].map(rest => results.map(rounds => rounds.filter((_, count) => count % 2 === rest)))
  return halves.flatMap(half => answersOf(half, rate)).every(Boolean)
}

/** By tab, then by round. The tabs take turns, so that what disturbs one disturbs the other. */
export async function alternate<T>(
  { yardstick }: Bench,
  tabs: Tab[],
  { rate, round, answersOf, most = 5 }: Rounds<T>,
): Promise<T[][]> {
  const results = tabs.map((): T[] => [])
  for (let count = 0; count < most; count++) {
    for (const [index, tab] of tabs.entries()) results[index]?.push(await round(tab, count))
    await yardstick.lay(rate)
    if (count + 1 >= fewest && isSettled(results, { rate, answersOf })) break
  }
  return results
}

interface TracedRounds extends Omit<Rounds<Step[]>, 'round'> {
  round(tab: Tab, count: number): Promise<unknown>
}

export const tracedRounds = (bench: Bench, tabs: Tab[], { round, ...rounds }: TracedRounds) =>
  alternate(bench, tabs, {
    ...rounds,
    round: (tab, count) => traceSteps(bench.browser, () => tab.slowed(rounds.rate, () => round(tab, count))),
  })
