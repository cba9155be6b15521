/*
 * Pictures the app for households of one to twenty people: the settings page that lists them, and
 * the forms for a new task and a new goal. The factory household turns a list of names into stored
 * users, and scene opens the page with them, runs the steps in order and ends with the
 * accessibility check. Since the check comes last, it judges the same state that the picture
 * shows.
 */
import type { Page } from '@playwright/test'
import { expectAccessible, openWith, phone } from '../fixture'
import { fullPlan } from '../fullPlan'
import { openTab, press } from '../gestures'
import type { Scene } from '../takePictures'

export const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
]

const first = ['Ann', 'Bo', 'Cleo', 'Dmitri', 'Eleonora']
const long = 'Maximiliane Friederike von und zu Hohenstein-Wolkenburg'
/**
 * Five names, the long one and fourteen numbered ones make twenty. The numbers keep repeated names
 * apart: index 0 gives "Ann 2.", index 5 "Ann 7." and index 13 "Dmitri 15.".
 */
const twenty = [...first, long, ...Array.from({ length: 14 }, (_, index) => `${first[index % 5]} ${index + 2}.`)]

/**
 * The position in the list serves as id and syncId, so the stored "0" for the user's own entry
 * points at the first name. Reordering the names changes who that is.
 */
const household = (names: string[]) => ({
  ...fullPlan,
  'tolvane-multi-user-enabled': 'true',
  'tolvane-multi-user-config': '{"meUserSyncId":"0"}',
  'tolvane-users': JSON.stringify(names.map((name, id) => ({ id: `${id}`, syncId: `${id}`, name }))),
  'dar-adarave-cloud-sync-config': JSON.stringify({
    enabled: true,
    provider: 'webdav',
    webdavUrl: 'https://x.example',
  }),
})

async function openPeople(page: Page) {
  // This compares with the exact width of phone. The screen of 768 therefore takes the other
  // branch, although it shares the remaining phone settings.
  if (page.viewportSize()?.width === phone.viewport.width) {
    await openTab(page, 'Settings')
    await press(page, 'Multi-User')
  } else {
    await press(page, 'Settings')
    await page.getByRole('dialog').getByRole('button', { name: 'Multi-User' }).click()
  }
  await page.getByText('People', { exact: true }).scrollIntoViewIfNeeded()
}

const scene = (
  name: string,
  stored: Record<string, string>,
  ...steps: ((page: Page) => Promise<unknown>)[]
): Scene => ({
  name,
  async open(page) {
    await openWith(page, stored, '/?layout=classic')
    for (const step of steps) await step(page)
    await expectAccessible(page, 'main [data-task-id], [data-date-column]')
  },
})

async function openTask(page: Page) {
  if (page.viewportSize()?.width === phone.viewport.width) await openTab(page, 'Timeline')
  await press(page, 'New scheduled task')
}

async function openGoal(page: Page) {
  // The pattern accepts both "Goals" and "Goals & Projects" as the start of the name, so one
  // opener serves layouts with either label.
  await page
    .getByRole('button', { name: /^Goals( & Projects)?\b/ })
    .first()
    .click()
  await press(page, 'Add Goal')
}

export const scenes: Scene[] = [
  scene('alone', fullPlan, openPeople),
  scene('one', household(['Ann']), openPeople),
  scene('five', household(first), openPeople, page => press(page, '+ Add person')),
  scene('twenty', household(twenty), openPeople),
  scene('long name', household([long, 'Bo']), openPeople, page =>
    page.getByRole('listitem').filter({ hasText: 'Bo' }).getByRole('button', { name: 'Edit' }).click(),
  ),
  scene('task, five', household(first), openTask),
  scene('task, twenty', household(twenty), openTask),
  scene('goal', { ...household(twenty.slice(0, 6)), 'dar-adarave-goals-projects-enabled': 'true' }, openGoal),
]
