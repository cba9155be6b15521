/*
 * Walks through the planner's views with keys, clicks and the wheel. After a change of view or
 * page, the scenes look for an element or attribute that belongs to it, so a key that did nothing
 * fails the run instead of giving a fast time. `openInbox` also serves as the preparation for
 * `scrolling`, which needs a list that has stopped growing.
 */
import { expect } from '@playwright/test'
import { middleOf } from '../../tests/gestures'
import { manyRounds } from '../rounds'
import { longestFrameUnder, medianFrame, type Scene, toPainted, worstFrame } from '../scene'
import type { Tab } from '../tab'

async function forthAndBack(tab: Tab, viewKey: string, name: string, view: string) {
  await tab.press('', viewKey)
  // The view must be there before the arrows, or the first of them could be timed in the view
  // before it.
  await expect(tab.page.locator(view).first()).toBeAttached()
  // Right and then left, so the walk ends on the date it began with. Both presses count under one
  // name.
  for (const key of ['ArrowRight', 'ArrowLeft']) await tab.press(name, key)
}

export const calendarSteps: Scene = {
  address: '/?layout=classic',
  async round(tab) {
    await forthAndBack(tab, '2', 'next day', '[data-date-column]')
    await forthAndBack(tab, '3', 'next week', '[data-week-col]')
    await forthAndBack(tab, '4', 'next month', '[data-month-view]')
    await tab.press('', 't')
    await tab.press('schedule list', '5')
    await expect(tab.page.locator('[data-sched-task]').first()).toBeAttached()
    await tab.press('open the inbox', '.')
    await expect(tab.page.locator('[data-inbox]')).toBeAttached()
    await tab.press('', ',')
  },
  measures: [toPainted],
  rounds: manyRounds,
}

/** With all its cards, of which the later ones follow the first. */
export async function openInbox(tab: Tab) {
  await tab.press('', '.')
  const cards = tab.page.locator('[data-inbox] [data-task-id]')
  await cards.first().waitFor()
  // Waits until two counts half a second apart agree. With 30 cards, then 80, then 80 again,
  // `drawn` goes from 0 to 30 to 80, and 80 < 80 ends the loop.
  for (let drawn = 0; drawn < (await cards.count()); await tab.page.waitForTimeout(500)) {
    drawn = await cards.count()
  }
}

/**
 * Clicked in this order. As `today` comes last, a later round starts there and its first click, on
 * the month, leads to another page.
 */
const pages = { month: '本月', year: '年度', calendar: '日历', journal: '日记', me: '我的', today: '今日' }

export const calmPages: Scene = {
  address: '/',
  async round(tab) {
    for (const [page, label] of Object.entries(pages)) {
      // `hasText` matches a part of the text, and Playwright refuses to click when several
      // elements match, so a label may fit only one visible button.
      const button = tab.page.locator('nav button:visible', { hasText: label })
      await tab.click(`calm, page "${page}"`, button)
      await expect(button).toHaveAttribute('aria-current', 'page')
    }
  },
  measures: [toPainted],
  rounds: manyRounds,
}

/** The short inbox of the new planner soon ends, so there is no ratio to hold. */
export const scrolling: Scene = {
  address: '/?layout=classic&view=sched',
  prepare: openInbox,
  async round(tab) {
    for (const [name, list] of Object.entries({ inbox: '#side-panel', schedule: '[data-sched-view]' })) {
      const { x } = await middleOf(tab.page.locator(list))
      // The wheel turns what lies under the pointer, so the pointer must be over the list first.
      await tab.page.mouse.move(x, 500)
      // Back to the top. A round scrolls down 25 times 300, which is 7,500 pixels, so 9,000 up
      // undoes all of it.
      await tab.step('', () => tab.page.mouse.wheel(0, -9000))
      // Farther than the browser paints ahead.
      for (let turn = 0; turn < 25; turn++) await tab.step(`scroll, ${name}`, () => tab.page.mouse.wheel(0, 300))
    }
  },
  measures: [{ ...medianFrame, limits: [] }, longestFrameUnder(50), worstFrame],
}
