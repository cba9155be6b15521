/*
 * Builds the same set of scenes once for each translated language, so that the main views can be
 * pictured with their texts. The catalogs are read from disk while the module loads, and each gets
 * its own i18next instance. Scenes look up button labels through that instance, because the page
 * shows translated names and English ones would not be found.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { createInstance, type i18n } from 'i18next'
import { expect, openWith, phone } from '../fixture'
import { fullPlan } from '../fullPlan'
import { openTab, press } from '../gestures'
import type { Scene } from '../takePictures'

// Each scene begins with its language: npm run pictures -- languages -g pl,

export const screens = [phone, { viewport: { width: 1440, height: 900 } }, { viewport: { width: 1920, height: 1080 } }]

const isPhone = (width: number) => width < 600
/** Has some views of its own. */
const isWide = (width: number) => width > 1600
const isUsual = (width: number) => !isWide(width)
/**
 * Together the tests split the widths without a gap: below 600 is the phone, 600 to 1600 the desk,
 * above 1600 wide.
 */
const isDesk = (width: number) => !isPhone(width) && isUsual(width)

/**
 * Resolved against the module, so the working directory does not matter. Without the final slash,
 * a relative URL built on it would replace "locales" instead of going into it.
 */
const folder = new URL('../../public/locales/', import.meta.url)

function scenesIn(language: string, { t }: i18n): Scene[] {
  const scene = (name: string, fits: Scene['fits'], stored: Record<string, string>, then?: Scene['open']): Scene => ({
    name: `${language}, ${name}`,
    fits,
    async open(page) {
      // The language is stored under i18nextLng, and a scene's own keys come last so that they
      // win.
      await openWith(
        page,
        { ...fullPlan, 'dar-adarave-ruza-enabled': 'true', i18nextLng: language, ...stored },
        '/?layout=classic',
      )
      await expect(page.getByRole('main')).toBeVisible()
      await then?.(page)
      // Fires the timers of the next half second, so that what the last step set off can finish.
      await page.clock.runFor(500)
    },
  })
  const timeline = (view: string) =>
    scene(`${view} on the phone`, isPhone, { 'dar-adarave-mobile-default-view': JSON.stringify(view) }, page =>
      openTab(page, t('common.timeline')),
    )
  // Day and week are pictured on the wide screen only, the other views on the normal desk: "week"
  // fits 1920, "month" fits 1440.
  const desk = (view: string) =>
    scene(`${view} at the desk`, /day|week/.test(view) ? isWide : isDesk, {
      'dar-adarave-default-view': JSON.stringify(view),
    })
  return [
    scene('home', isPhone, {}, page => openTab(page, t('common.zelvo'))),
    ...['list', 'grid', 'month', 'sched', 'ruza'].map(timeline),
    scene('inbox', isPhone, {}, page => openTab(page, t('settings.inbox'))),
    ...['multi', 'day', 'week', 'month', 'sched', 'ruza'].map(desk),
    scene('new task', isUsual, {}, async page => {
      if (isPhone(page.viewportSize()?.width ?? 0)) await openTab(page, t('common.timeline'))
      await press(page, t('shortcuts.newScheduledTask'))
    }),
    scene('settings', isUsual, {}, async page => {
      await press(page, t('common.settings'))
      await expect(page.getByText(t('settings.cloudSync')).first()).toBeVisible()
    }),
  ]
}

/**
 * Each remaining entry must be a folder with a translation.json; otherwise reading it throws and
 * the module does not load.
 */
const languages = readdirSync(folder).filter(language => language !== 'en')
const catalogs = await Promise.all(
  languages.map(async language => {
    const translation = JSON.parse(readFileSync(new URL(`${language}/translation.json`, folder), 'utf8'))
    const texts = createInstance()
    await texts.init({ lng: language, resources: { [language]: { translation } } })
    return scenesIn(language, texts)
  }),
)

export const scenes = catalogs.flat()
