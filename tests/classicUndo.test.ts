/*
 * Works in the classic layout by mouse and keyboard and checks, in the store or on the page, how
 * far Control+z goes back. Both tests first tick off the dentist task, which then lies at the
 * bottom of the undo history, and afterwards press undo as often as real steps were made. The
 * first test has to reach that bottom step, the second has to stay above it. Steps come back
 * newest first, so the order of the actions is part of what is checked.
 */
import type { Page } from '@playwright/test'
import { expect, readStored, test } from './fixture'
import { pull } from './gestures'
import { button, card, openClassic, storedTask, tasksToEdit, topDialog, yogaToday } from './tasksToEdit'

const stretch = { id: 'stretch', name: 'Stretch', lastModified: '2026-03-01T08:00:00.000Z' }
const step = { id: 'slides', title: 'Draw the slides', projectId: 'launch', duration: 30 }

test.use({
  stored: {
    ...tasksToEdit,
    'dar-adarave-unscheduled': JSON.stringify([step]),
    'dar-adarave-routines-enabled': 'true',
    'dar-adarave-routine-definitions': JSON.stringify({ everyday: [stretch] }),
  },
  viewport: { width: 1440, height: 900 },
})

const isDone = async (page: Page, title: string) => (await storedTask(page, title)).completed === true

/** A step before all others, which undo must not reach. */
async function tickDentist(page: Page) {
  await openClassic(page)
  await card(page, 'dentist').getByRole('button', { name: 'Mark complete' }).click()
  // Waits until the tick is stored, so that it is surely in the history before the next step is
  // made.
  await expect.poll(() => isDone(page, 'Dentist')).toBe(true)
}

test('what changes nothing is no step, and undo leaves alone the notes that were typed then', async ({ page }) => {
  await tickDentist(page)
  const edge = card(page, 'call').locator('[data-resize-grip]')
  await pull(page, edge, 80)
  await page.keyboard.press('Control+z')
  await expect.poll(async () => (await storedTask(page, 'Call the plumber')).duration).toBe(60)
  await card(page, yogaToday).getByRole('button', { name: 'Edit Recurrence' }).click()
  await button(page, 'Every week on Wednesday').click()
  await page.keyboard.press('Escape')
  await card(page, 'call').getByRole('button', { name: 'Notes' }).click()
  await page.keyboard.type('The tap drips')
  await page.keyboard.press('Escape')
  // The pull is undone already. If the choice of recurrence or the notes had become a step, this
  // one press would take that back and the dentist would stay done.
  await page.keyboard.press('Control+z')
  await expect.poll(() => isDone(page, 'Dentist')).toBe(false)
  expect(await storedTask(page, 'Call the plumber')).toMatchObject({ notes: 'The tap drips' })
})

test('new frames, deleted routines, and what is done on the card of a project go back by undo', async ({ page }) => {
  await tickDentist(page)
  // Gives undefined as long as no frames are stored, so a poll can go on instead of failing.
  const frames = async () =>
    (await readStored(page, 'dar-adarave-gtd-frames'))?.map(({ label }: { label: string }) => label)
  const routines = async () => (await readStored(page, 'dar-adarave-routine-definitions')).everyday.length

  await page.getByRole('button', { name: 'Frames', exact: true }).click()
  await button(page, 'Create Frame').click()
  await page.keyboard.type('Mornings')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: /^Mornings/ }).waitFor()
  await page.keyboard.press('Escape')
  await page.keyboard.press('r')
  await button(page, 'Delete: Stretch').click()
  await button(page, 'Delete').click()
  await expect.poll(routines).toBe(0)
  await page.keyboard.press('Escape')
  // The history is now tick, frame, deleted routine. The first undo brings the routine back, the
  // second takes the frame away, and the redo returns just the frame.
  await page.keyboard.press('Control+z')
  await expect.poll(routines).toBe(1)
  await page.keyboard.press('Control+z')
  await expect.poll(frames).toEqual([])
  await page.keyboard.press('Control+Shift+z')
  await expect.poll(frames).toEqual(['Mornings'])

  await page.keyboard.press('g')
  const project = page.getByRole('article').filter({ hasText: 'Launch' }).last()
  await project.getByRole('button', { name: 'Mark complete' }).first().click()
  await project.getByRole('button', { name: 'Add task' }).click()
  await page.keyboard.type('Send them')
  await page.keyboard.press('Enter')
  await expect(project).toContainText('Send them')
  // Two steps were made on the card, so two undos clear it: first the added task, then the tick.
  await page.keyboard.press('Control+z')
  await expect(project).not.toContainText('Send them')
  await page.keyboard.press('Control+z')
  await expect(project.getByRole('button', { name: 'Mark incomplete' })).toHaveCount(0)
  expect(await isDone(page, 'Dentist')).toBe(true)
  await expect(topDialog(page)).toHaveCount(0)
})
