import { expect, type Locator } from '@playwright/test'
import { fewComponents, longestFrame, noWrites, type Scene, toPainted } from '../scene'
import type { Tab } from '../tab'

const measures = [toPainted, longestFrame, noWrites, fewComponents]

async function typeInto(tab: Tab, field: Locator, name: string, text: string) {
  await tab.step('', () => field.fill(''))
  await tab.type(name, text)
  await expect(field).toHaveValue(text)
}

export const quickAdd: Scene = {
  address: '/',
  round: tab => typeInto(tab, tab.page.getByLabel('快速添加待办'), 'key in quick add', 'Buy bread'),
  measures,
}

export const editorTitle: Scene = {
  address: '/?layout=classic',
  prepare: tab => tab.press('', 'n'),
  round: tab =>
    typeInto(tab, tab.page.getByRole('dialog').getByRole('combobox').first(), 'key in title', 'Tea 3pm #wo'),
  measures,
}

export const editorNotes: Scene = {
  address: '/?layout=classic',
  async prepare(tab) {
    await tab.press('', 'n')
    await tab.page
      .getByRole('dialog')
      .getByRole('button', { name: /^Notes/ })
      .click()
  },
  round: tab => typeInto(tab, tab.page.getByRole('dialog').locator('textarea'), 'key in notes', 'Ask Anna'),
  measures,
}

export const search: Scene = {
  address: '/?layout=classic',
  prepare: tab => tab.press('', 'Control+k'),
  async round(tab) {
    await typeInto(tab, tab.page.getByRole('dialog').getByRole('combobox'), 'key in search', 'the report')
    await expect(tab.page.getByRole('option').first()).toBeVisible()
  },
  measures: [toPainted, longestFrame, noWrites],
}
