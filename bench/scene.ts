import { handled, newPlanner, type Planner, storedTexts, tenYears } from './planners'
import { tracedRounds } from './rounds'
import { type Bench, openTab, type Screen, type Tab } from './tab'
import {
  answersTo,
  fewerThan,
  type Limit,
  type Line,
  mean,
  median,
  type Pair,
  ratioUnder,
  type Speed,
  under,
} from './table'
import { type Step, traceSteps } from './trace'

/** One line of the table for each name of a step. */
interface Measure {
  name: string
  /** Of the steps with one name, round by round. */
  of(rounds: Step[][]): number
  limits: Limit[]
  /** Taken in a round of its own, at full speed. */
  isCount?: boolean
  ofFrames?: boolean
}

const typical = (field: Exclude<keyof Step, 'name'>) => (rounds: Step[][]) =>
  median(rounds.flat().map(step => step[field]))
const most = (field: Exclude<keyof Step, 'name'>) => (steps: Step[]) => Math.max(...steps.map(step => step[field]))

export const toPainted: Measure = { name: 'to painted', of: typical('painted'), limits: [ratioUnder(2)] }
export const wholeWork: Measure = { name: 'with what follows', of: typical('whole'), limits: [ratioUnder(2)] }
export const storeWrite: Measure = { name: 'beside that, in the store', of: typical('store'), limits: [] }
/** Each step counts with its longest frame: the quiet ones around it would flatter. */
export const medianFrame: Measure = {
  name: 'median frame',
  of: typical('frame'),
  limits: [ratioUnder(2)],
  ofFrames: true,
}
/**
 * Of each round the longest, and of these the median, as with every figure. What follows a press, a key or a tick is to take two
 * frames of a usual screen, 33 ms; the limit leaves a fifth to the machine's other work.
 */
export const longestFrame: Measure = {
  name: 'longest frame',
  of: rounds => median(rounds.map(most('frame'))),
  limits: [ratioUnder(2), under(40, 'slowed')],
  ofFrames: true,
}
/** For work that nobody waits for, and for what can't be had in so little time: that is to get no worse. */
export const longestFrameUnder = (ms: number, speed: Speed = 'slowed'): Measure => ({
  ...longestFrame,
  limits: [under(ms, speed)],
})
/** What the median leaves out: code that runs for the first time, a collection of garbage, the machine's other work. */
export const worstFrame: Measure = {
  name: 'the worst of all rounds',
  of: rounds => most('frame')(rounds.flat()),
  limits: [],
}
export const longestDragFrame: Measure = { ...longestFrame, limits: [...longestFrame.limits, under(33, 'full')] }
export const noWrites: Measure = {
  name: 'writes',
  of: rounds => most('writes')(rounds.flat()),
  limits: [fewerThan(1)],
  isCount: true,
}
export const components: Measure = {
  name: 'components drawn',
  of: rounds => mean(rounds.flat().map(step => step.components)),
  limits: [ratioUnder(2)],
  isCount: true,
}
/** A field or a preview, and what depends on it. */
export const fewComponents: Measure = { ...components, limits: [fewerThan(20)] }

/** Something that a user does, again and again. A round leaves the planner as it found it, and checks that it worked. */
export interface Scene {
  address: string
  screen?: Screen
  /** In place of the new planner and that of ten years. */
  compared?: Planner[]
  /** What both planners get on top. */
  change?(planner: Planner): Planner
  prepare?(tab: Tab): Promise<unknown>
  round(tab: Tab, count: number): Promise<unknown>
  measures: Measure[]
  rounds?: number
}

export const pairOf = <T>(byTab: T[], figure: (ofTab: T) => number) => byTab.map(figure) as Pair

const planners = [newPlanner(), tenYears()]

export const openBoth = (
  bench: Bench,
  { screen, change = planner => planner, compared = planners }: Partial<Scene> = {},
) => Promise.all(compared.map(change).map(planner => openTab(bench, storedTexts(planner), planner.dos, screen)))

export async function enter(tab: Tab, { address, prepare }: Pick<Scene, 'address' | 'prepare'>) {
  await tab.page.goto(address)
  await tab.page.getByText(handled.title).first().waitFor({ state: 'attached' })
  await prepare?.(tab)
  await tab.run('probe.settle()')
}

const namesOf = (rounds: Step[][]) => [...new Set(rounds.flat().map(step => step.name))]
const stepsNamed = (name: string, rounds: Step[][]) => rounds.map(steps => steps.filter(step => step.name === name))

export async function playScene(bench: Bench, scene: Scene): Promise<Line[]> {
  const tabs = await openBoth(bench, scene)
  await Promise.all(tabs.map(tab => enter(tab, scene)))
  const isFrameMeasured = scene.measures.some(measure => measure.ofFrames)
  if (isFrameMeasured) await Promise.all(tabs.map(tab => tab.run('probe.measureFrames()')))
  const timed = scene.measures.filter(measure => !measure.isCount)
  const answersOf = (results: Step[][][], rate: number) =>
    namesOf(results.flat()).flatMap(name =>
      timed.flatMap(({ of, limits }) =>
        answersTo(
          limits,
          pairOf(results, rounds => of(stepsNamed(name, rounds))),
          rate,
        ),
      ),
    )
  const { round, rounds: most } = scene
  // Slowed first, while the page's code is still cold.
  const slowed = await tracedRounds(bench, tabs, { rate: 4, round, answersOf, most })
  const full = await tracedRounds(bench, tabs, { rate: 1, round, answersOf, most })
  const counted: Step[][][] = []
  for (const tab of scene.measures.some(measure => measure.isCount) ? tabs : []) {
    await tab.run('probe.countComponents()')
    counted.push([await traceSteps(bench.browser, () => scene.round(tab, 0))])
  }
  await Promise.all(tabs.map(tab => tab.close()))

  return namesOf(full.flat()).flatMap(stepName =>
    scene.measures.map(({ name, of, limits, isCount }) => {
      const figure = (rounds: Step[][]) => of(stepsNamed(stepName, rounds))
      const figures = isCount
        ? { full: pairOf(counted, figure) }
        : { full: pairOf(full, figure), slowed: pairOf(slowed, figure) }
      return { name: `${stepName}: ${name}`, ...figures, limits }
    }),
  )
}
