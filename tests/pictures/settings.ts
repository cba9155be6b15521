/*
 * Pictures the settings and the welcome dialog, from a bare store up to one with every optional
 * part on. Two builders, `settings` and `welcome`, turn a name and a few arguments into a scene:
 * open the app, move to the wanted place, then check accessibility in exactly the state that is
 * pictured.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, longDone, openWith, phone } from '../fixture'
import { fullPlan } from '../fullPlan'
import { openTab, press } from '../gestures'
import type { Scene } from '../takePictures'

export const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { ...phone, viewport: { width: 1024, height: 768 } },
  { viewport: { width: 1300, height: 850 } },
  { viewport: { width: 1700, height: 1000 } },
]

/**
 * Only the exact phone width counts. The 768 and 1024 screens borrow the phone's other traits but
 * are treated as wide.
 */
const isPhone = (width: number) => width === phone.viewport.width
const isWide = (width: number) => !isPhone(width)

/** On a journey, with weather, everything optional on, and long texts. */
const everything = {
  ...fullPlan,
  'dar-adarave-home-timezone': 'America/Argentina/ComodRivadavia',
  'dar-adarave-weather-enabled': 'true',
  'dar-adarave-weather-zip': 'Llanfairpwllgwyngyllgogerychwyrndrobwllllantysiliogogogoch, Wales',
  'dar-adarave-goals-projects-enabled': 'true',
  'dar-adarave-habits-enabled': 'true',
  'dar-adarave-routines-enabled': 'true',
  'dar-adarave-mobile-default-view': '"list"',
  'tl-follow-up-tag': 'waiting/for-an-answer-from-the-housing-association-2026',
}

async function open(page: Page, stored: Record<string, string>) {
  await openWith(page, stored, '/?layout=classic')
  await expect(page.getByRole('main')).toBeVisible()
}

/**
 * Phones reach the settings by a tab, other widths by a button. The heading is matched exactly
 * because Playwright otherwise accepts any name containing the word, such as "App Settings".
 */
async function openSettings(page: Page, stored: Record<string, string>) {
  await open(page, stored)
  if (isPhone(page.viewportSize()?.width ?? 0)) await openTab(page, 'Settings')
  else await press(page, 'Settings')
  await expect(page.getByRole('heading', { name: 'Settings', exact: true })).toBeVisible()
}

/**
 * Takes the last scrolling area on the page at the time of the call, so whatever should scroll
 * must already be open. The browser stops at the end, which makes 9999 mean "to the bottom", and
 * `instant` avoids a picture in mid-movement.
 */
const scrollDown = (page: Page, by: number) =>
  page
    .locator('.overflow-y-auto')
    .last()
    .evaluate((area, top) => area.scrollBy({ top, behavior: 'instant' }), by)

const settings = (name: string, stored: Record<string, string>, then?: Scene['open'], fits?: Scene['fits']): Scene => ({
  name,
  fits,
  async open(page) {
    await openSettings(page, stored)
    await then?.(page)
    await expectAccessible(page, 'main [data-task-id], [data-date-column]')
  },
})

/**
 * `steps` counts clicks, not pages: 0 gives "step 1" and 5 gives "step 6".
 */
const welcome = (steps: number, fits?: Scene['fits']): Scene => ({
  name: `welcome, step ${steps + 1}`,
  fits,
  async open(page) {
    await open(page, {})
    // A locator is looked up anew at each use, so every click finds the button of the step then
    // showing.
    const next = page.getByRole('dialog').getByRole('button', { name: 'Next' })
    for (let step = 0; step < steps; step++) await next.click()
    await expectAccessible(page)
  },
})

const openApp = (page: Page) => press(page, 'App Settings')

/**
 * The arrow function around `welcome` matters: `map` also passes an index, which would otherwise
 * arrive as `fits`.
 */
export const scenes: Scene[] = [
  settings('settings', longDone),
  settings('settings, everything', everything),
  settings('settings, middle', everything, page => scrollDown(page, 600), isWide),
  settings('settings, end', everything, page => scrollDown(page, 9999), isWide),
  settings('app page', everything, openApp, isPhone),
  settings('app page, middle', everything, page => openApp(page).then(() => scrollDown(page, 600)), isPhone),
  settings('app page, end', everything, page => openApp(page).then(() => scrollDown(page, 9999)), isPhone),
  ...[0, 1, 2, 3, 4, 5].map(steps => welcome(steps)),
  {
    name: 'first steps',
    async open(page) {
      // Two finished steps are stored, and the "2/" awaited below is their count.
      await open(page, { onboardingProgress: '{"hasAddedInboxTask":true,"hasUsedTags":true}' })
      await press(page, 'Skip')
      await expect(page.getByText('2/')).toBeVisible()
      await expectAccessible(page)
    },
  },
]
