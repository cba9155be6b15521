/*
 * Types into the fields of the planner and measures the keys. `typeInto` empties a field, types
 * and checks that the text arrived, while the scenes differ in how they reach the field.
 * `barePage` does the same on a page without the planner, which shows how much of a figure belongs
 * to the machine. Where more is drawn after the first frame, as in the settings and the search,
 * the whole work is measured too.
 */
import { expect, type Locator } from '@playwright/test'
import { manyRounds, tracedRounds } from '../rounds'
import {
  fewComponents,
  longestFrame,
  longestFrameUnder,
  noWrites,
  pairOf,
  type Scene,
  toPainted,
  wholeWork,
  worstFrame,
} from '../scene'
import { type Bench, openTab, type Tab } from '../tab'
import type { Line } from '../table'

/**
 * Shared by the scenes in which a letter should change little beyond its own field.
 */
const measures = [toPainted, longestFrame, worstFrame, noWrites, fewComponents]

async function typeInto(tab: Tab, field: Locator, name: string, text: string) {
  // Filling also puts the focus in the field. `tab.type` is told no field, so its keys go wherever
  // the focus is.
  await tab.step('', () => field.fill(''))
  await tab.type(name, text)
  // Retries until the value fits, so a slow field has time to catch up but a lost letter fails the
  // run.
  await expect(field).toHaveValue(text)
}

export const settings: Scene = {
  address: '/?layout=classic',
  // Fetched by then.
  async prepare(tab) {
    await tab.press('', 's')
    // Escape must not come before the dialog is there, or it would stay open into the first round.
    await tab.page.getByRole('dialog').waitFor()
    await tab.press('', 'Escape')
  },
  async round(tab) {
    await tab.press('open the settings', 's')
    const field = tab.page.locator('#follow-up-tag')
    await typeInto(tab, field, 'key in a setting', 'waiting')
    // The typed word must not stay behind as a setting once the dialog is closed.
    await field.fill('')
    await tab.press('', 'Escape')
    // Waits until the field has left the page. Otherwise the `s` that opens the next round could
    // end up in it as a letter.
    await expect(field).toHaveCount(0)
  },
  // The dialog fills after its first frame.
  measures: [wholeWork, longestFrameUnder(55), worstFrame],
  rounds: manyRounds,
}

/** The floor of this machine and of the measuring: one input, no script, no style. Both columns are the same page. */
export async function barePage(bench: Bench): Promise<Line[]> {
  const tabs = await Promise.all([openTab(bench, {}), openTab(bench, {})])
  for (const { page } of tabs) {
    await page.goto('/storage-bridge.html')
    // The input is added by hand, and `typeInto` finds it as the only textbox.
    await page.evaluate(() => document.body.append(document.createElement('input')))
  }
  const step = 'for reference, key in a bare page'
  const round = (tab: Tab) => typeInto(tab, tab.page.getByRole('textbox'), step, 'Buy bread')
  // There are no limits to decide on, so the rounds get no answers to go by.
  const answersOf = () => []
  const slowed = await tracedRounds(bench, tabs, { rate: 4, round, answersOf })
  const full = await tracedRounds(bench, tabs, { rate: 1, round, answersOf })
  await Promise.all(tabs.map(tab => tab.close()))
  // Both measures read the same traces, so two lines come from one set of rounds.
  return [toPainted, longestFrame].map(({ name, of }) => ({
    name: `${step}: ${name}`,
    full: pairOf(full, of),
    slowed: pairOf(slowed, of),
    limits: [],
  }))
}

export const quickAdd: Scene = {
  address: '/',
  round: tab => typeInto(tab, tab.page.getByLabel('快速添加待办'), 'key in quick add', 'Buy bread'),
  measures,
  rounds: manyRounds,
}

export const editorTitle: Scene = {
  address: '/?layout=classic',
  // The editor stays open from round to round, and `typeInto` empties the title each time.
  prepare: tab => tab.press('', 'n'),
  round: tab =>
    typeInto(tab, tab.page.getByRole('dialog').getByRole('combobox').first(), 'key in title', 'Tea 3pm #wo'),
  measures,
  rounds: manyRounds,
}

export const editorNotes: Scene = {
  address: '/?layout=classic',
  async prepare(tab) {
    await tab.press('', 'n')
    // The notes are opened once, and the rounds then type into the same textarea.
    await tab.page
      .getByRole('dialog')
      .getByRole('button', { name: /^Notes/ })
      .click()
  },
  round: tab => typeInto(tab, tab.page.getByRole('dialog').locator('textarea'), 'key in notes', 'Ask Anna'),
  measures,
  rounds: manyRounds,
}

export const search: Scene = {
  address: '/?layout=classic',
  prepare: tab => tab.press('', 'Control+k'),
  async round(tab) {
    await typeInto(tab, tab.page.getByRole('dialog').getByRole('combobox'), 'key in search', 'the report')
    // A search that finds nothing would be quick, so at least one result must show.
    await expect(tab.page.getByRole('option').first()).toBeVisible()
  },
  // The results follow the letter.
  measures: [toPainted, wholeWork, longestFrame, worstFrame, noWrites],
  rounds: manyRounds,
}
