import type { Page } from '@playwright/test'
import { startAiServer } from '../aiServer'
import { expect, openWith, phone } from '../fixture'
import type { Scene } from '../takePictures'
import { plans, recordButton, say, standInRecogniser, tell, textField, withAi } from '../voiceSteps'

/**
 * This width is also the sign of the tray: whatever screen has it is opened at `/?tray` and is
 * expected to record without a press.
 */
const trayWidth = 380

export const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
  { viewport: { width: trayWidth, height: 640 } },
]

const long = 'Everything that needs a quiet house, a clear head and the door of the study closed'
/**
 * The review waits for a button that counts 5 entries, so whoever adds or removes some here has to
 * look at that number too.
 */
const understood = {
  newTasks: [
    { title: 'call the bank', date: '2026-03-12', time: '15:00', duration: 15, priority: 3 },
    { title: long, tags: ['home', 'quiet'], date: '2026-03-13', time: null, deadline: '2026-03-20', notes: 'Twice.' },
    { title: 'buy stamps', date: null, time: null },
  ],
  edits: [
    { action: 'move', taskMatch: 'standup', date: '2026-03-13', time: '11:00' },
    { action: 'rename', taskMatch: 'fence', newTitle: long },
    { action: 'complete', taskMatch: 'the letter to the tax office' },
  ],
}

/** Opens the voice input, by itself in the tray. */
async function openInput(page: Page, stored: Record<string, string> = {}) {
  // Init scripts run only in documents loaded after they are added, so this has to come before the
  // page is opened.
  await page.addInitScript(standInRecogniser)
  const isTray = page.viewportSize()?.width === trayWidth
  await openWith(page, { ...plans, ...stored }, isTray ? '/?tray' : '/?layout=classic')
  await page.getByRole('button', { name: isTray ? 'Voice Input' : 'Voice task input' }).click()
  await expect(recordButton(page).or(textField(page))).toBeVisible()
}

async function speak(page: Page) {
  await openInput(page)
  // In the tray recording is under way once the input opens, and a press on the button here would
  // be one too many.
  if (page.viewportSize()?.width !== trayWidth) await recordButton(page).click()
  await expect(page.getByText(/^Recording/)).toBeVisible()
}

const failed = (error: string): Scene => ({
  name: `failed ${error}`,
  async open(page) {
    await speak(page)
    await tell(page, 0, 'error', { error })
    await expect(page.getByRole('alert')).toBeVisible()
  },
})

async function openReview(page: Page) {
  const ai = await startAiServer(page.context())
  page.on('close', () => ai.close())
  // The answer is the JSON as text, and it is set before anything is said.
  ai.state.answer = () => JSON.stringify(understood)
  // This one reads, but the browser listens.
  const config = { enabled: true, provider: 'anthropic', apiKey: 'k3y', model: 'small' }
  await openInput(page, { 'dar-adarave-ai-config': JSON.stringify(config) })
  if (page.viewportSize()?.width !== trayWidth) await recordButton(page).click()
  await expect(page.getByText(/^Recording/)).toBeVisible()
  // The words come first and the end after them; only then is the review with its button awaited.
  await say(page, 0, [`call the bank tomorrow at three, and on Friday ${long.toLowerCase()}`])
  await tell(page, 0, 'end')
  await expect(page.getByRole('button', { name: 'Apply All (5)' })).toBeVisible()
}

/**
 * `input` leaves out the tray, where the open input is already a recording.
 */
export const scenes: Scene[] = [
  { name: 'input', fits: width => width !== trayWidth, open: page => openInput(page) },
  { name: 'recording', open: speak },
  {
    name: 'typing',
    async open(page) {
      await speak(page)
      await recordButton(page).click()
      await tell(page, 0, 'end')
      await page.getByRole('button', { name: 'Or type instead' }).click()
      await textField(page).fill(`call the bank tomorrow at three, and on Friday ${long.toLowerCase()}`)
    },
  },
  failed('not-allowed'),
  failed('network'),
  failed('audio-capture'),
  {
    name: 'sending failed',
    fits: width => width !== trayWidth,
    async open(page) {
      // Replaces the microphone by a stream to which no sound is connected, so recording needs
      // neither a device nor a permission.
      await page.addInitScript(() => {
        const sound = new AudioContext().createMediaStreamDestination()
        navigator.mediaDevices.getUserMedia = async () => sound.stream
      })
      const ai = await startAiServer(page.context())
      page.on('close', () => ai.close())
      // Queued before the recording is made, so that the sending of it meets the refusal.
      ai.next.push({ status: 400, message: 'The audio file could not be decoded or its format is not supported.' })
      await openInput(page, withAi(ai.address))
      await recordButton(page).click()
      await expect(page.getByText(/^Recording/)).toBeVisible()
      // This is real time, not the page's clock: the recording lasts about 300 ms before the
      // second press ends it.
      await page.waitForTimeout(300)
      await recordButton(page).click()
      await expect(page.getByRole('button', { name: 'Send again' })).toBeVisible()
    },
  },
  { name: 'review', open: openReview },
  {
    name: 'correcting',
    async open(page) {
      await openReview(page)
      await page.getByRole('button', { name: 'Edit: Call the bank' }).click()
    },
  },
]
