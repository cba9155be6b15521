/*
 * Opens the goals space with a full, a stretched or an emptied plan and goes as deep as a scene
 * needs: the space itself, the planner dialog of one project, or the sessions within that dialog.
 * Each level calls the one before it, so openSessions relies on the dialog that openPlanner has
 * waited for. Phones reach the space through the navigation bar, wider windows through a button.
 */
import type { Page } from '@playwright/test'
import { openWith } from '../fixture'
import { press } from '../gestures'
import type { Scene } from '../takePictures'
import { yearOfGoals } from '../yearOfGoals'

const long = 'Prepare everything for the long weekend by the lake with the whole family and all of the neighbours'

/** Every title and note is long. */
const longPlan = Object.fromEntries(
  Object.entries(yearOfGoals).map(([key, text]) => [
    key,
    text.replace(/"(title|description)":"([^"]*)"/g, (_, field, words) => `"${field}":"${words} ${long}"`),
  ]),
)
/**
 * Only goals and projects are emptied; the other keys of the year stay as they are.
 */
const emptyPlan = { ...yearOfGoals, 'dar-adarave-goals': '[]', 'dar-adarave-projects': '[]' }

const isPhone = (page: Page) => (page.viewportSize()?.width ?? 0) < 721

const space = (name: string, plan: Record<string, string>, step?: (page: Page) => Promise<unknown>): Scene => ({
  name,
  async open(page) {
    // Taking the key out by destructuring leaves the shared plan unchanged, while the page starts
    // without a stored choice of dark mode.
    const { 'dar-adarave-darkmode': _, ...stored } = plan
    await openWith(page, stored, '/?layout=classic')
    if (isPhone(page)) await page.getByRole('navigation').getByRole('button', { name: 'Goals' }).click()
    else await press(page, /^Goals & Projects/)
    await page.getByRole('tab', { name: /^Goals/ }).waitFor()
    await step?.(page)
  },
})

/**
 * The goal is found by the start of its name. That also works with longPlan, which appends its
 * words and leaves the original title in front.
 */
async function openPlanner(page: Page) {
  await press(page, /^Finish the novel/)
  await page.locator('[data-project-id=chapters]').getByRole('button', { name: 'Duzaruz' }).click()
  await page.getByRole('dialog').waitFor()
}

async function openSessions(page: Page) {
  await openPlanner(page)
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /hyperZELVO/ })
    .click()
  // A click needs a locator that matches exactly one element, so this step fails if a second
  // switch is on the page.
  await page.getByRole('switch').click()
}

export const scenes: Scene[] = [
  space('empty', emptyPlan),
  space('goals', yearOfGoals),
  space('long goals', longPlan),
  space('projects', yearOfGoals, page => page.getByRole('tab', { name: /^Projects/ }).click()),
  space('planner', yearOfGoals, openPlanner),
  space('long planner', longPlan, openPlanner),
  space('sessions', yearOfGoals, openSessions),
]
