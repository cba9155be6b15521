/*
 * Lists three pictures of the planner with device calendars: the day, the sheet of one event with
 * a note typed in, and the settings where calendars are chosen. All three begin with openDay, and
 * the viewport's width decides which tabs and buttons lead on from there.
 */
import type { Page } from '@playwright/test'
import { openOn } from '../deviceShells'
import { longDone } from '../fixture'
import { openTab, press } from '../gestures'
import type { Scene } from '../takePictures'

const isPhone = (page: Page) => (page.viewportSize()?.width ?? 0) < 721

async function openDay(page: Page) {
  // An init script takes effect at the next navigation, so it has to be registered before the
  // planner is opened.
  await page.addInitScript(texts => Object.assign(localStorage, texts), longDone)
  await openOn(page, isPhone(page) ? 'Android' : 'macOS')
  if (isPhone(page)) await openTab(page, 'Timeline')
}

export const scenes: Scene[] = [
  { name: 'day', open: openDay },
  {
    name: 'sheet',
    async open(page) {
      await openDay(page)
      await page
        .getByRole('group', { name: /^Standup/ })
        .first()
        .press('Enter')
      await page.getByRole('dialog').getByLabel('Notes').fill('By the window')
    },
  },
  {
    name: 'chooser',
    async open(page) {
      await openDay(page)
      if (isPhone(page)) await openTab(page, 'Settings')
      await press(page, isPhone(page) ? 'App Settings' : 'Settings')
      if (!isPhone(page)) await press(page, 'Calendar Sync')
      await page.getByRole('heading', { name: 'Device Calendars' }).scrollIntoViewIfNeeded()
    },
  },
]
