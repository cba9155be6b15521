/*
 * Switches the settings page from English to German and back, and measures the switch to German.
 * Both are chosen once while preparing, so the rounds do not include the fetching of texts.
 */
import { expect } from '@playwright/test'
import { manyRounds } from '../rounds'
import { longestFrameUnder, type Scene, wholeWork, worstFrame } from '../scene'
import type { Tab } from '../tab'

async function choose(tab: Tab, name: string, language: string) {
  await tab.step(name, async () => {
    // The browser's own list takes the press.
    await tab.run('probe.markInput()')
    await tab.page.locator('#settings-language').selectOption(language)
  })
  // The page's own `lang` tells that the switch is through; the next choice must not overtake it.
  await expect(tab.page.locator(`html[lang=${language}]`)).toBeAttached()
}

/** Draws every text and date anew. */
export const languageChange: Scene = {
  address: '/?layout=classic',
  async prepare(tab) {
    await tab.press('', 's')
    // Fetched by then.
    await choose(tab, '', 'de')
    await choose(tab, '', 'en')
  },
  // Each round ends in English, so that choosing German is a real change every time.
  async round(tab) {
    await choose(tab, 'change the language', 'de')
    await choose(tab, '', 'en')
  },
  measures: [wholeWork, longestFrameUnder(240), worstFrame],
  rounds: manyRounds,
}
