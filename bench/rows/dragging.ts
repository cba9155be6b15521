/*
 * Carries blocks over the day and the week with the mouse, and a row of the phone's list with a
 * finger, and measures the frames of each move. Both mouse scenes go through `carry`, which lifts
 * a block, makes twelve named moves, checks that a drop line is there and then cancels. The
 * finger's scene keeps its own path and cancels too, so a round leaves the planner as it found it
 * for the next.
 */
import { expect, type Locator } from '@playwright/test'
import { middleOf, type Point, touch } from '../../tests/gestures'
import { freeWeek, handled, tasksOfFullWeek } from '../planners'
import { fewComponents, longestDragFrame, medianFrame, noWrites, type Scene, worstFrame } from '../scene'
import type { Tab } from '../tab'

export const dragMeasures = [medianFrame, longestDragFrame, worstFrame, noWrites, fewComponents]
const moves = 12

/** Takes a block up with the mouse. Answers where the pointer is. */
export async function lift(tab: Tab, block: Locator): Promise<Point> {
  // The point returned is the block's middle, where the button went down. The small move after it,
  // 4 to the right and 12 down, starts the drag, and callers count their own moves from the
  // middle.
  const { x, y } = await middleOf(block)
  await tab.page.mouse.move(x, y)
  await tab.page.mouse.down()
  await tab.step('', () => tab.page.mouse.move(x + 4, y + 12, { steps: 3 }))
  return { x, y }
}

/** Each move reaches another time. The block is not dropped. */
async function carry(tab: Tab, name: string, block: Locator, stride: Point) {
  await block.scrollIntoViewIfNeeded()
  const { x, y } = await lift(tab, block)
  // Blocks in the upper part go down and the others up, which keeps twelve moves within the
  // window: with a stride of 25, one at 400 ends at 700 and one at 600 ends at 300.
  const down = y < 500 ? stride.y : -stride.y
  for (let move = 1; move <= moves; move++) {
    const to = { x: x + move * stride.x, y: y + move * down }
    // Entering an element is not yet being over it: one of the two moves draws, so they count as one.
    await tab.step(name, async () => {
      await tab.page.mouse.move(to.x - 1, to.y)
      await tab.page.mouse.move(to.x, to.y)
    })
  }
  // Without this check, a drag that never began would pass for very quick frames.
  await expect(tab.page.locator('[data-drop-line]').first()).toBeAttached()
  // Escape has to come before the button is let go, or the release would drop the block and change
  // the planner.
  await tab.page.keyboard.press('Escape')
  await tab.step('', () => tab.page.mouse.up())
}

export const dragOverDay: Scene = {
  address: '/?layout=classic&view=day',
  round: tab =>
    carry(tab, 'drag, day', tab.page.locator(`[data-date-column] [data-task-id=${handled.id}]`), { x: 2, y: 25 }),
  measures: dragMeasures,
}

export const dragOverWeek: Scene = {
  address: `/?layout=classic&view=week&date=${freeWeek}`,
  change: planner => ({ ...planner, tasks: [...planner.tasks, ...tasksOfFullWeek(100)] }),
  round: tab => carry(tab, 'drag, week of 100', tab.page.locator('[data-task-id=week-0]'), { x: 80, y: 12 }),
  measures: dragMeasures,
}

export const openPhoneList = (tab: Tab) =>
  tab.page.getByRole('navigation').getByRole('button', { name: 'Timeline' }).click()

export const fingerMove: Scene = {
  address: '/?layout=classic',
  screen: 'phone',
  prepare: openPhoneList,
  async round(tab) {
    const row = tab.page.locator('[data-item-startmin]', { hasText: handled.title })
    // In the middle of the screen there is room for the 120 pixels that the finger goes down.
    await row.evaluate(element => element.scrollIntoView({ block: 'center' }))
    const finger = await touch(tab.page)
    const { x, y } = await middleOf(row)
    // Down and back up again: move 3 is 60 below the start, move 6 is 120 below, move 9 is 60
    // again and move 12 is back at the start.
    const at = (move: number) => ({ x: x - 60, y: y + 20 * Math.min(move, moves - move) })
    await finger.down(at(0).x, at(0).y)
    // The card shows that the row has been taken up. Moves made earlier would not measure a drag.
    await tab.page.locator('[data-carried-card]').waitFor()
    for (let move = 1; move <= moves; move++)
      await tab.step('phone, finger move', () => finger.move(at(move - 1), at(move)))
    await tab.step('', finger.cancel)
  },
  measures: dragMeasures,
}
