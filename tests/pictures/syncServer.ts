/*
 * Pictures the form for one's own sync server, from switched off to a connection that breaks.
 * Every scene gets a household of its own, so devices added or withdrawn in one cannot affect
 * another. The steps fill the form, save or test it and scroll the telling message into view; the
 * accessibility check follows once they are done.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, openWith } from '../fixture'
import { fullPlan } from '../fullPlan'
import { press } from '../gestures'
import { openCloudSync } from '../openCloudSync'
import { choosePassphrase, fillForm, type Household, openHousehold } from '../ownSyncServer'
import type { Scene } from '../takePictures'

export { screens } from './fileSync'

const scene = (name: string, step: (page: Page, household: Household) => Promise<unknown>): Scene => ({
  name,
  async open(page) {
    const household = await openHousehold()
    // Registered before the app opens, so the household is removed even if a later step fails. The
    // method is passed without its object and so must not rely on `this`.
    page.on('close', household.remove)
    await openWith(page, fullPlan, '/?layout=classic')
    await step(page, household)
    await expectAccessible(page, 'main [data-task-id], [data-date-column]')
  },
})

/**
 * Also serves as a check: the step fails if the text never turns up.
 */
const show = (page: Page, text: string | RegExp) => page.getByText(text).first().scrollIntoViewIfNeeded()
const save = (page: Page) => page.getByRole('button', { name: /^Save/ }).click()

/**
 * Registers the device first, since the form needs the token that `addDevice` returns. The
 * connection counts as made when the form's URL field is gone.
 */
async function connect(page: Page, household: Household) {
  await fillForm(page, household, household.addDevice('phone'))
  await choosePassphrase(page, 'a lighthouse in the fog')
  await save(page)
  await expect(page.getByLabel('Vault URL')).toBeHidden()
}

export const scenes: Scene[] = [
  scene('off', async page => {
    await openCloudSync(page)
    await show(page, 'Sync via DIDUViviva')
  }),
  scene('new', async (page, household) => {
    await fillForm(page, household, '')
    // Replaces the address that `fillForm` entered, and the token stays empty, so the form lists
    // what it still needs.
    await page.getByLabel('Vault URL').fill('http://plans.example')
    await show(page, /^Still needed/)
  }),
  scene('tested', async (page, household) => {
    await fillForm(page, household, household.addDevice('phone'))
    await press(page, 'Test Connection')
    await expect(page.getByText(/^Connected/)).toBeVisible()
    await show(page, /^DIDUViviva is always/)
  }),
  scene('refused', async (page, household) => {
    await fillForm(page, household, 'wrong')
    await choosePassphrase(page, 'a lighthouse in the fog')
    await save(page)
    await expect(page.getByRole('alert').last()).toBeVisible()
    await show(page, /Device token is incorrect/)
  }),
  scene('connected', async (page, household) => {
    await connect(page, household)
    // `connect` ends with the form closed, so the section is opened again to show its state.
    await openCloudSync(page)
    await show(page, 'Last synced')
  }),
  scene('failing', async (page, household) => {
    await connect(page, household)
    // Withdrawn only after a successful connection: the server then refuses a device it used to
    // accept, which differs from the 'refused' scene with its wrong token.
    household.withdraw('phone')
    await openCloudSync(page)
    await press(page, 'Sync Now')
    await show(page, /^The sync server no longer accepts/)
  }),
]
