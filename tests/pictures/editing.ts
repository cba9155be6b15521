/*
 * Builds the scenes of creating, editing and finding tasks out of small functions that return
 * openers. press, click, edit and find open something from a freshly stored plan, pressing adds
 * button clicks to such an opener, and awaiting adds a check for a named dialog, so scenes are
 * written by nesting these. Nothing runs until the opener is called with a page.
 */
import type { Page } from '@playwright/test'
import { expect, openWith } from '../fixture'
import type { Scene } from '../takePictures'
import { button, card, recycleBin, tasksToEdit, topDialog, yogaToday } from '../tasksToEdit'

const isPhone = (width: number) => width < 721
const isWide = (width: number) => !isPhone(width)
const isDesk = (width: number) => width > 1200
/**
 * A page without a fixed viewport counts as width 0 and so as a phone.
 */
const onPhone = (page: Page) => isPhone(page.viewportSize()?.width ?? 0)

async function start(page: Page, stored = {}) {
  await openWith(page, { ...tasksToEdit, ...stored }, '/?layout=classic')
  if (onPhone(page)) await page.getByRole('navigation').getByRole('button', { name: 'Timeline' }).click()
  // Attached is enough here, as the task may be in the page without being visible.
  await expect(page.getByRole('main').getByText('Call the plumber').last()).toBeAttached()
}

const withNotes = { 'tl-task-modal-notes': '1' }
const withBin = { ...recycleBin, 'dar-adarave-zelvo-fabs-collapsed': '1' }
/**
 * The inner quotes belong to the value, which is stored as JSON.
 */
const asList = { 'dar-adarave-default-view': '"sched"', 'dar-adarave-mobile-default-view': '"sched"' }

const press =
  (key: string, text = '', stored = {}) =>
  async (page: Page) => {
    await start(page, stored)
    await page.keyboard.press(key)
    // Typing before the dialog is there would send the letters to the page behind it, where single
    // keys such as n and i are shortcuts.
    await expect(topDialog(page)).toBeVisible()
    await page.keyboard.type(text)
  }

const edit =
  (id: string, stored = {}) =>
  async (page: Page) => {
    await start(page, stored)
    await card(page, id).press('Enter')
  }

/** And then presses these buttons, each in what is on top by then. */
const pressing =
  (open: Scene['open'], ...names: (string | RegExp)[]) =>
  async (page: Page) => {
    await open(page)
    // One after the other, since button has to look at what the click before it opened: for
    // minutes, Time opens the picker in which 3 is then pressed.
    for (const name of names) await button(page, name).click()
    // With no names given this wait is all that pressing adds, which is what the deadline menu and
    // the empty daily note use it for.
    await expect(topDialog(page)).toBeVisible()
  }

const click =
  (name: string | RegExp, stored = {}) =>
  async (page: Page) => {
    await start(page, stored)
    await page.getByRole('button', { name }).first().click()
    await expect(topDialog(page)).toBeVisible()
  }

const find =
  (words: string, stored = {}) =>
  async (page: Page) => {
    // Calls the opener that press returns, then Enter takes the result. What opens is left for
    // awaiting or pressing to wait for.
    await press('Control+k', words, stored)(page)
    await page.keyboard.press('Enter')
  }

async function openInbox(page: Page) {
  await start(page)
  await page
    .getByRole(onPhone(page) ? 'button' : 'tab', { name: 'Inbox' })
    .last()
    .click()
}

async function openDeadlineMenu(page: Page) {
  await openInbox(page)
  await card(page, 'train').getByRole('button', { name: 'Deadline' }).click()
}

const fromHome = (name: string) => async (page: Page) => {
  // Skips start, so a phone stays on the page it opens with instead of going to the timeline.
  await openWith(page, tasksToEdit, '/?layout=classic')
  await page.getByRole('button', { name, exact: true }).last().click()
}

const awaiting = (name: string, open: Scene['open']) => async (page: Page) => {
  await open(page)
  // pressing is content with whichever dialog is on top, which can still be the one the button was
  // in; the name tells that the new one has come.
  await expect(page.getByRole('dialog', { name })).toBeVisible()
}

export const scenes: Scene[] = [
  { name: 'new task', open: press('n') },
  { name: 'new task in one line', open: press('n', 'Lunch with Anna every friday at 1pm for 45 min #w') },
  { name: 'new inbox task', open: pressing(press('i', 'Renew the passport'), /^Priority/, /^Deadline/) },
  { name: 'task with notes', open: edit('report', withNotes) },
  { name: 'task with long texts', open: edit('long', withNotes) },
  {
    name: 'new project',
    async open(page) {
      await press('n', 'Paint the fence', withNotes)(page)
      await page.getByLabel('Project').last().selectOption('New project…')
    },
  },
  { name: 'colours', open: pressing(edit('call'), /^Color/), fits: isWide },
  { name: 'repetition', open: pressing(edit(yogaToday), 'After', /^Repeat/) },
  { name: 'date', open: pressing(edit('call'), /^Date/) },
  { name: 'time', open: pressing(edit('dentist'), /^Time/) },
  { name: 'minutes', open: pressing(edit('call', { 'dar-adarave-use-24h-clock': 'false' }), /^Time/, '3') },
  { name: 'deadline menu', open: pressing(openDeadlineMenu) },
  { name: 'deadline month', open: pressing(openDeadlineMenu, 'Pick date...') },
  { name: 'series', open: pressing(click('Edit Recurrence'), 'After') },
  { name: 'delete from a series', open: awaiting('Delete Recurring Task', pressing(edit(yogaToday), /^Delete/)) },
  { name: 'plan history', open: click('Schedule history') },
  { name: 'rows', open: page => start(page, asList) },
  { name: 'notes of a row', open: click('View notes and subtasks', asList) },
  { name: 'daily note empty', open: pressing(fromHome('Daily Note')) },
  { name: 'daily note', open: awaiting('Daily Note', find('look good')) },
  { name: 'search empty', open: press('Control+k') },
  { name: 'search', open: press('Control+k', 'th') },
  {
    name: 'earlier task',
    open: awaiting('Earlier task', async page => {
      await openInbox(page)
      // The notes of this task hold a link to another one, and following it leads to the dialog
      // awaited here.
      await card(page, 'bicycle').getByRole('button', { name: 'Notes' }).click()
      await page.getByRole('link', { name: 'the report' }).click()
    }),
  },
  { name: 'keys', open: press('?') },
  {
    name: 'incomplete tasks',
    open: awaiting('Incomplete Tasks', async page => {
      await fromHome('Daily Summary')(page)
      await page.getByText('All-Time Summary').click()
      await button(page, /incomplete/).click()
    }),
  },
  { name: 'empty the bin', open: awaiting('Empty Recycle Bin', pressing(find('old fig', withBin), /^Empty/)) },
  {
    name: 'storage',
    open: awaiting('Storage Breakdown', pressing(fromHome('Help & Feedback'), /^Local storage/)),
    fits: isDesk,
  },
]
