/*
 * Measures the goals space: opening it, ticking a step, filtering, and letting the clock run while
 * it is open. `withGoals` gives each planner the same goal, House, with the project Garden, and a
 * project Cellar that has no goal. The scenes share one setup that opens the space and waits for
 * Garden's card. Each round ends with the space open and the steps unticked, which the next round
 * relies on.
 */
import { expect, type Locator } from '@playwright/test'
import { times } from '../chance'
import type { Planner } from '../planners'
import { manyRounds } from '../rounds'
import { longestFrame, type Scene, toPainted, wholeWork, worstFrame } from '../scene'
import type { Tab } from '../tab'
import { tickMeasures, twoMinutes } from './idle'

const stamp = '2026-03-01T08:00:00.000Z'
/**
 * Serves for goals and projects alike. The title is the id, so a card can be found by the name it
 * shows; `fields` come last and may replace any of the defaults.
 */
const plan = (id: string, fields = {}) => ({
  id,
  title: id,
  status: 'active',
  createdAt: stamp,
  updatedAt: stamp,
  ...fields,
})
/**
 * All six start out open. The `0/6` that a round checks for depends on that.
 */
const steps = (projectId: string) =>
  times(6, index => ({
    id: `${projectId}-${index}`,
    title: `Step ${index}`,
    duration: 30,
    completed: false,
    projectId,
  }))

/** Both planners have one goal to work on; in that of ten years, forty others with three projects each stand beside it. */
function withGoals(planner: Planner): Planner {
  // Each project becomes three under one goal: the project at index 1 turns into p3, p4 and p5,
  // all with goal g1. Without projects the list stays empty.
  const projects = planner.projects.flatMap((project, index) =>
    times(3, part => ({ ...project, id: `p${3 * index + part}`, goalId: `g${index}` })),
  )
  // Tasks that had a project are dealt out again over p0 to p119, as the old project ids are gone:
  // the task at index 125 goes to p5. Tasks without a project stay as they are.
  return {
    ...planner,
    tasks: planner.tasks.map((task, index) => (task.projectId ? { ...task, projectId: `p${index % 120}` } : task)),
    unscheduledTasks: [...planner.unscheduledTasks, ...steps('Garden'), ...steps('Cellar')],
    goals: [...planner.goals, plan('House', { targetDate: '2026-03-12' })],
    projects: [...projects, plan('Garden', { goalId: 'House' }), plan('Cellar')],
  }
}

const cardOf = (tab: Tab, title: string): Locator => tab.page.locator(`[data-project-id=${title}]`)

async function openSpace(tab: Tab) {
  await tab.press('', 'g')
  await tab.page.locator('[data-goal-tile=House]').click()
  await cardOf(tab, 'Garden').waitFor()
}

const space = { address: '/?layout=classic', change: withGoals, prepare: openSpace }

export const goalsEdits: Scene = {
  ...space,
  async round(tab) {
    // The round begins within the space, so the first press leaves it and the second comes back.
    await tab.press('goals, back to the calendar', 'g')
    await tab.press('goals, open', 'g')
    const card = cardOf(tab, 'Garden')
    await tab.click('goals, tick', card.getByRole('button', { name: 'Mark complete' }).first())
    // As no step was done before, the first one marked complete is the one just ticked, and this
    // click restores it.
    await tab.click('goals, tick', card.getByRole('button', { name: 'Mark incomplete' }).first())
    await expect(card).toContainText('0/6')
  },
  measures: [toPainted, wholeWork],
  rounds: manyRounds,
}

export const goalsFilter: Scene = {
  ...space,
  async round(tab) {
    await tab.press('', '/')
    await tab.type('goals, key in the filter', 'cellar')
    // Shows that the filter has kept the card it was typed for. Escape then ends the filter, so
    // the next round starts from the full view.
    await expect(cardOf(tab, 'Cellar')).toBeVisible()
    await tab.press('', 'Escape')
  },
  measures: [toPainted, longestFrame, worstFrame],
  rounds: manyRounds,
}

export const goalsTick: Scene = { ...space, round: twoMinutes('goals, clock tick'), measures: tickMeasures }
