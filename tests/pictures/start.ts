/*
 * Pictures what people meet at the edges of normal use: the first visit, a failed load, damaged or
 * full storage, notices and the help. Each scene causes its condition for real, by a blocked
 * request, broken JSON or a filled store, and then waits for the app's answer to it. Scenes that
 * need a passing notice freeze the page's clock once it is visible.
 */
import type { Page } from '@playwright/test'
import { fillStore } from '../calmSteps'
import { expect, expectAccessible, longDone, openWith } from '../fixture'
import type { Scene } from '../takePictures'

const task = { id: 'a', title: 'Water the plants', date: '2026-03-11', startTime: '10:00', duration: 30 }
const oneTask = { 'dar-adarave-tasks': JSON.stringify([task]) }
const classic = '/?layout=classic'

async function deleteTask(page: Page) {
  // The button's name includes the task's title, so this follows `task` if it is renamed.
  await page.getByRole('button', { name: `编辑：${task.title}` }).click()
  await page.getByRole('button', { name: '放入回收站' }).click()
}

/** Stops the clock, so that the notice stays for its picture. */
async function keepNotice(page: Page, text: string) {
  await expect(page.getByText(text)).toBeVisible()
  // The time is read in the page, as its clock may differ from the test's. The clock cannot be
  // paused in the past, and 500 ms ahead leaves room for the time that passes between reading and
  // pausing.
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 500))
}

async function openHelp(page: Page, stored: Record<string, string> = {}) {
  await openWith(page, { ...longDone, ...stored }, classic)
  await page.getByRole('button', { name: 'Help' }).click()
  await expect(page.getByRole('button', { name: 'Allow persistent storage' })).toBeVisible()
}

const hasHelp = (width: number) => width > 720

export const scenes: Scene[] = [
  {
    name: 'first visit',
    async open(page) {
      await openWith(page, { 'hush-planner-local-guest': 'false' })
      await expect(page.getByRole('button', { name: '先本机体验' })).toBeVisible()
    },
  },
  {
    name: 'error panel',
    async open(page) {
      // The route has to stand before `goto`, or the shell would already be loaded and no error
      // panel would appear.
      await page.route('**/HushShell*', route => route.abort())
      await page.goto('/')
      await expect(page.getByRole('button', { name: 'Reload app' })).toBeVisible()
      await expectAccessible(page)
    },
  },
  {
    name: 'notice with undo',
    async open(page) {
      await openWith(page, oneTask)
      await deleteTask(page)
      await keepNotice(page, 'Task deleted')
    },
  },
  {
    name: 'unreadable data',
    async open(page) {
      // The JSON breaks off after the first key, so parsing it must fail.
      await openWith(page, { 'dar-adarave-tasks': '[{"id":' })
      await expect(page.getByText('could not be read')).toBeVisible()
      await expectAccessible(page)
    },
  },
  {
    name: 'full store',
    async open(page) {
      await page.goto('/')
      const field = page.getByRole('textbox', { name: '快速添加待办' })
      // The title is typed while there is still room. Only Enter, after `fillStore`, makes the app
      // save, and that is the write that finds the store full.
      await field.fill(task.title)
      await fillStore(page)
      await field.press('Enter')
      await keepNotice(page, 'Storage full')
    },
  },
  {
    name: 'notification',
    async open(page) {
      // Inherits 10:00 and 30 minutes from `task`, but on 12 March. The task typed below asks for
      // 10am on the day opened by the URL, so the two collide and the rescheduling dialog appears.
      const event = { ...task, id: 'b', title: 'Dentist', date: '2026-03-12', imported: true, importSource: 'file' }
      await openWith(
        page,
        { ...longDone, 'dar-adarave-tasks': JSON.stringify([event, task]) },
        `${classic}&date=2026-03-12`,
      )
      await expect(page.getByRole('main')).toBeVisible()
      await page.keyboard.type('nCall Anna at 10am ')
      await page.keyboard.press('Enter')
      await expect(page.getByRole('dialog', { name: 'Task Rescheduled' })).toBeVisible()
      await expectAccessible(page, 'main')
    },
  },
  {
    name: 'help',
    fits: hasHelp,
    async open(page) {
      await openHelp(page)
      await expectAccessible(page)
    },
  },
  {
    name: 'help with little room',
    fits: hasHelp,
    async open(page) {
      // The filler takes up 2.2 million characters of the store before the help is opened.
      await openHelp(page, { filler: 'x'.repeat(2_200_000) })
      await page.getByRole('button', { name: 'Allow persistent storage' }).click()
      await expect(page.getByRole('button', { name: 'Try again' })).toBeVisible()
      await expectAccessible(page)
    },
  },
]
