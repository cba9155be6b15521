import type { Page } from '@playwright/test'
import { expect, expectAccessible, openWith, phone } from '../fixture'
import { fullPlan } from '../fullPlan'
import type { Scene } from '../takePictures'
import { startTodoistServer } from '../todoistServer'
import { connectTodoist, fillTodoist, openTodoist, syncTodoist } from '../todoistSteps'

export const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
]

type Todoist = Awaited<ReturnType<typeof startTodoistServer>>

const scene = (name: string, step: (page: Page, todoist: Todoist) => Promise<unknown>, tasks?: object[]): Scene => ({
  name,
  async open(page) {
    const todoist = await startTodoistServer()
    page.once('close', todoist.stop)
    fillTodoist(todoist)
    // Awaited before `openWith`, so the answers are in place before the app can send its first
    // request.
    await todoist.answerFor(page)
    await openWith(
      page,
      { ...fullPlan, ...(tasks && { 'dar-adarave-tasks': JSON.stringify(tasks) }) },
      '/?layout=classic',
    )
    await openTodoist(page)
    await step(page, todoist)
    await expectAccessible(page, 'main [data-task-id], [data-date-column]')
  },
})

const choose = (page: Page, mode: string) => page.getByLabel('Sync mode').selectOption(mode)

/**
 * Sets `open` rather than clicking, since a click would close a fold that is already open.
 * `evaluateAll` does not wait: it handles the folds present at that moment, and none at all is no
 * error.
 */
const openFolds = (page: Page) =>
  page.locator('details').evaluateAll(folds => {
    for (const fold of folds) (fold as HTMLDetailsElement).open = true
  })

/**
 * Expects the server's usual user name, so a scene that changes the name must call
 * `connectTodoist` itself.
 */
async function connect(page: Page) {
  await connectTodoist(page)
  await expect(page.getByText('Connected: Ann Example')).toBeVisible()
}

const long =
  'Write to the housing association about Llanfairpwllgwyngyllgogerychwyrndrobwllllantysiliogogogoch and its gutters'

/** From an earlier import. */
const changedHere = {
  ...{ id: 'todoist:7001:milk', title: 'Buy oat milk', notes: 'One litre', priority: 3, date: '2026-03-11' },
  ...{ startTime: '10:00', duration: 30, completed: false, importSource: 'todoist' },
  todoist: {
    ...{ accountId: '7001', id: 'milk', conflicts: {} },
    base: { title: 'Buy milk', notes: '', priority: 3, deadline: null, completed: false },
  },
}

export const scenes: Scene[] = [
  scene('not connected', async () => {}),
  scene('refused', async page => {
    await connectTodoist(page, 'wrong')
    await expect(page.getByText('Todoist rejected this token.')).toBeVisible()
  }),
  scene('connected', connect),
  scene('synced', async page => {
    await connect(page)
    await syncTodoist(page)
  }),
  scene('filters', async page => {
    await connect(page)
    // The mode comes before `openFolds`, which would miss any fold that appears later.
    await choose(page, 'filtered')
    await openFolds(page)
    await page.getByText('Advanced filters', { exact: true }).scrollIntoViewIfNeeded()
  }),
  scene(
    'conflicts',
    async (page, todoist) => {
      todoist.user.full_name = 'Maximiliane Freifrau von und zu Hohenschwangau-Unterammergau'
      // Makes a conflict in two fields. The last common title was "Buy milk" with empty notes;
      // here it became "Buy oat milk" with "One litre", while the server now has the long text
      // with "Two litres". Neither side equals the base, so neither can simply win.
      todoist.setItem('milk', { content: long, description: 'Two litres' })
      await connectTodoist(page)
      await syncTodoist(page)
      await page.getByText('Both sides changed').scrollIntoViewIfNeeded()
    },
    [changedHere],
  ),
  scene('everything open', async page => {
    await connect(page)
    await openFolds(page)
    await page.getByText('Credentials, privacy and limitations').scrollIntoViewIfNeeded()
  }),
]
