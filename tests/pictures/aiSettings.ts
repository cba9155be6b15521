/*
 * Pictures the AI settings and two places that use the model: the estimate in the task form and
 * the insights of the weekly review. All scenes go through open, which starts a local model server
 * with one fixed answer and loads a plan with a single task. openSettings then leads to the AI
 * section, by tabs on a phone and by the settings dialog on wider screens, while openForm fills in
 * a new task and asks for an estimate.
 */
import type { Page } from '@playwright/test'
import { type AiAnswer, startAiServer } from '../aiServer'
import { expect, longDone, openWith, phone } from '../fixture'
import { fullPlan } from '../fullPlan'
import { openTab, press } from '../gestures'
import type { Scene } from '../takePictures'

export const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
]

/**
 * Compares with the exact phone width, so the 768 wide screen takes the desktop path although it
 * shares the phone's other settings.
 */
const isPhone = (page: Page) => page.viewportSize()?.width === phone.viewport.width
const longError =
  'You exceeded your current quota, please check your plan and billing details. For more information on this error, read https://example.com/docs/guides/error-codes/api-errors.'

/** Opens the planner with a model that answers all questions so. */
async function open(page: Page, answer: AiAnswer, config: object = {}) {
  // Started before the page loads and closed along with it, so each scene has a server of its own.
  const ai = await startAiServer(page.context())
  page.on('close', () => ai.close())
  ai.state.answer = () => answer
  const task = { id: 'move', title: 'Move to the new flat #home', duration: 60, date: '2026-03-11', startTime: '10:00' }
  // The config comes last in the AI settings and replaces single defaults: { enabled: false }
  // turns the features off but leaves provider and key in place.
  await openWith(
    page,
    {
      ...fullPlan,
      ...longDone,
      gettingStartedDismissed: 'true',
      'dar-adarave-tasks': JSON.stringify([task]),
      'dar-adarave-ai-config': JSON.stringify({ enabled: true, provider: 'openai', apiKey: 'key', ...config }),
    },
    '/?layout=classic',
  )
}

async function openSettings(page: Page, answer: AiAnswer, config?: object) {
  await open(page, answer, config)
  if (isPhone(page)) {
    await openTab(page, 'Settings')
    await press(page, /^AI o/)
  } else {
    await press(page, 'Settings')
    await page.getByRole('dialog').getByRole('button', { name: 'AI Features' }).click()
  }
  // Besides scrolling, this waits until the switch exists, and so until the section has opened.
  await page.getByRole('switch', { name: 'Enable AI features' }).scrollIntoViewIfNeeded()
}

async function openForm(page: Page) {
  if (isPhone(page)) await openTab(page, 'Timeline')
  await press(page, /^(Add|New) /)
  await page.getByLabel('Title', { exact: true }).fill('Paint the fence')
  // The anchors matter, as a plain 'AI' would match any button with these letters in its name.
  await press(page, /^AI$/)
}

export const scenes: Scene[] = [
  { name: 'off', open: page => openSettings(page, '', { enabled: false }) },
  {
    name: 'failed',
    async open(page) {
      await openSettings(page, { status: 403, message: longError })
      await press(page, 'Test Connection')
      await page.getByText('You exceeded').scrollIntoViewIfNeeded()
    },
  },
  {
    name: 'ollama',
    async open(page) {
      await openSettings(page, '', { provider: 'ollama', baseUrl: 'http://192.168.178.23:11434' })
      // Must be in place before the connection is tested. The browser's request is answered here
      // with a 404, so no machine has to listen at that address.
      await page.route('http://192.168.178.23:11434/**', route =>
        route.fulfill({ status: 404, json: { error: 'model "llama3.2" not found' } }),
      )
      await press(page, 'Test Connection')
      await page.getByText('Ollama setup guide').scrollIntoViewIfNeeded()
    },
  },
  { name: 'custom', open: page => openSettings(page, '', { provider: 'custom' }) },
  {
    name: 'estimate',
    async open(page) {
      // The form should turn this JSON into '90 min · #garden #home', the text awaited below.
      await open(page, '{"duration": 90, "tags": ["garden", "home"]}')
      await openForm(page)
      await expect(page.getByText('90 min · #garden #home')).toBeVisible()
    },
  },
  {
    name: 'estimate failed',
    async open(page) {
      await open(page, { status: 403, message: longError })
      await openForm(page)
      await expect(page.getByText('You exceeded')).toBeVisible()
    },
  },
  {
    name: 'insights',
    async open(page) {
      // Six copies of the sentence make a text long enough to wrap over several lines.
      await open(page, 'You finished most of what you planned, and Monday was your best day. '.repeat(6))
      await press(page, 'Weekly Review')
      await press(page, 'Click here to see AI insights')
      await page.getByText('You finished').scrollIntoViewIfNeeded()
    },
  },
]
