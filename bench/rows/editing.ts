/*
 * Makes small edits in the classic calendar, the inbox, the habits and the calm layout, and
 * measures each from the press to the painted result. Each edit first waits until its outcome is
 * on the page and is then taken back with undo, so that rounds can be repeated on the same data.
 * The order matters: an undo sent before the edit had arrived could take back something else.
 * Other rows borrow `complete` and `undo` for their own steps.
 */
import { expect } from '@playwright/test'
import { middleOf } from '../../tests/gestures'
import { handled } from '../planners'
import { manyRounds } from '../rounds'
import { type Scene, storeWrite, toPainted, wholeWork } from '../scene'
import type { Tab } from '../tab'
import { ratioUnder } from '../table'
import { lift } from './dragging'
import { openInbox } from './navigation'

/**
 * Goes to whatever has the focus. In a text field the browser would take the keys for the field's
 * own text, so callers leave the field first.
 */
export const undo = (tab: Tab, name = 'undo') => tab.press(name, 'Control+z')

const blockOf = (tab: Tab) => tab.page.locator(`[data-date-column] [data-task-id=${handled.id}]`)

/**
 * Returns only when the button offers the opposite, so the caller may undo at once. The block has
 * to be open beforehand, since it is the button for completing that gets clicked.
 */
export async function complete(tab: Tab, name = 'complete') {
  await tab.click(name, blockOf(tab).getByRole('button', { name: 'Mark complete' }))
  await expect(blockOf(tab).getByRole('button', { name: 'Mark incomplete' })).toBeVisible()
}

/**
 * Opening the dialog and filling in the title stay outside the named step: only the Enter that
 * saves is called `add`.
 */
async function add(tab: Tab) {
  await tab.press('', 'n')
  await tab.page.getByRole('dialog').getByRole('combobox').first().fill('Feed the cat')
  await tab.press('add', 'Enter')
  await expect(tab.page.locator('[data-date-column]').getByText('Feed the cat')).toBeAttached()
}

/**
 * Only the release is named `move`, as lifting and carrying are measured in the dragging rows. The
 * caller must have scrolled the block into view, because the mouse goes by coordinates on the
 * screen.
 */
async function move(tab: Tab) {
  const block = blockOf(tab)
  const { x, y } = await lift(tab, block)
  const before = await middleOf(block)
  // The second move, one pixel on, makes sure that the pointer is over its target and has not
  // merely entered it.
  for (const down of [100, 101]) await tab.step('', () => tab.page.mouse.move(x, y + down))
  await tab.step('move', () => tab.page.mouse.up())
  // Proves that the drop took effect; otherwise the undo that follows would have nothing of this
  // edit to take back.
  expect((await middleOf(block)).y).toBeGreaterThan(before.y)
}

const edits = [complete, add, move]

export const classicEdits: Scene = {
  address: '/?layout=classic',
  // Garbage is collected every so many saves: in a fixed order it would fall to the same edit each time.
  async round(tab, count) {
    // Turns the list by the number of the round: round 0 runs complete, add, move; round 1 runs
    // add, move, complete; round 2 runs move, complete, add; round 3 is like round 0.
    for (const edit of [...edits, ...edits].slice(count % edits.length).slice(0, edits.length)) {
      await blockOf(tab).scrollIntoViewIfNeeded()
      await edit(tab)
      await undo(tab)
    }
  },
  measures: [toPainted, wholeWork, storeWrite],
  rounds: manyRounds,
}

/** Where ten years have something that a new planner lacks: a long list to lay out, or streaks. It is to get no worse. */
const workUnder = (ratio: number) =>
  [toPainted, wholeWork].map(measure => ({ ...measure, limits: [ratioUnder(ratio)] }))

/** What is done on one card must not draw the others. */
export const inboxEdits: Scene = {
  address: '/?layout=classic',
  prepare: openInbox,
  async round(tab) {
    // The id is read once and the card then found by it. `first()` is looked up anew at each use
    // and could mean another card as soon as this one is completed.
    const id = await tab.page.locator('[data-inbox] [data-task-id]').first().getAttribute('data-task-id')
    const card = tab.page.locator(`[data-inbox] [data-task-id="${id}"]`)
    const notes = card.getByRole('button', { name: 'Notes & subtasks' })
    await tab.click('inbox, notes', notes)
    await expect(card.getByLabel('Add subtask')).toBeVisible()
    // The same button closes the notes again, so a round gives two figures under this name and
    // leaves the card folded.
    await tab.click('inbox, notes', notes)
    await tab.click('inbox, complete', card.getByRole('button', { name: 'Mark complete' }))
    await undo(tab, 'inbox, undo')
    await expect(card.getByRole('button', { name: 'Mark complete' })).toBeVisible()
  },
  measures: workUnder(2.4),
  rounds: manyRounds,
}

/** Counts one; the streaks of years hang on it. */
export const habitTaps: Scene = {
  address: '/?layout=classic',
  async round(tab) {
    const ring = tab.page
      .locator('aside')
      .getByRole('button', { name: /: \d+\/\d+$/ })
      .first()
    // The name ends in the count, such as `2/8`, so a changed name is the sign that the tap was
    // counted.
    const before = await ring.getAttribute('aria-label')
    await tab.click('habit, tap', ring)
    await expect(ring).not.toHaveAccessibleName(before ?? '')
    await undo(tab, 'habit, undo')
  },
  measures: [...workUnder(2.5), storeWrite],
  rounds: manyRounds,
}

export const calmEdits: Scene = {
  address: '/',
  async round(tab) {
    const box = (state: string) => tab.page.getByRole('button', { name: `${state}：${handled.title}`, exact: true })
    // With the undo after adding, a round gives two figures for the tick and three for the undo.
    for (let count = 0; count < 2; count++) {
      await box('完成').scrollIntoViewIfNeeded()
      await tab.click('calm, tick', box('完成'))
      await expect(box('取消完成')).toBeVisible()
      await undo(tab, 'calm, undo')
    }
    const field = tab.page.getByLabel('快速添加待办')
    await field.fill('Feed the cat')
    await tab.press('calm, add', 'Enter')
    await expect(tab.page.getByText('Feed the cat')).toBeAttached()
    // The field must lose the focus first, or the undo would change its text and leave the added
    // task in place.
    await field.blur()
    await undo(tab, 'calm, undo')
  },
  measures: [toPainted, wholeWork],
  rounds: manyRounds,
}
