import { writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { test } from './aiFixture'
import { expect, expectAccessible, openWith, readStored, wholeBrowser } from './fixture'
import {
  answerQuestion,
  askFirst,
  openVoice,
  plans,
  recordButton,
  trackStates,
  watchMicrophones,
  withAi,
} from './voiceSteps'

// With the microphone of the browser, into which somebody hums for two seconds.

const tone = { hertz: 440, seconds: 2 }

function toneFile(): string {
  // One channel with 16 bits a sample: 48,000 samples × 2 seconds × 2 bytes make 192,000 bytes of
  // sound, after a header of 44.
  const rate = 48_000
  const sound = Buffer.alloc(44 + rate * tone.seconds * 2)
  // The four blanks keep the place of the size that the next line writes at byte 4: 192,044 - 8 =
  // 192,036. Numbers in a WAV file are little-endian, hence the LE calls.
  sound.write('RIFF    WAVEfmt ')
  sound.writeUInt32LE(sound.length - 8, 4)
  sound.writeUInt32LE(16, 16)
  // Format 1 is plain PCM; the 1 after it is the number of channels.
  sound.writeUInt16LE(1, 20)
  sound.writeUInt16LE(1, 22)
  sound.writeUInt32LE(rate, 24)
  sound.writeUInt32LE(rate * 2, 28)
  sound.writeUInt16LE(2, 32)
  sound.writeUInt16LE(16, 34)
  sound.write('data', 36)
  sound.writeUInt32LE(sound.length - 44, 40)
  // The peak of 12,000 stays well inside the 16-bit limit of 32,767, so the wave is not clipped
  // into another shape.
  for (let at = 0; at < rate * tone.seconds; at++)
    sound.writeInt16LE(Math.round(12_000 * Math.sin((at / rate) * tone.hertz * 2 * Math.PI)), 44 + at * 2)
  // The process id keeps test workers that run side by side from writing to the same file.
  const path = join(tmpdir(), `planner-tone-${process.pid}.wav`)
  writeFileSync(path, sound)
  return path
}

/**
 * `test.use` replaces `launchOptions` as a whole, so the shared options and arguments are spread
 * back in. `toneFile()` runs while this module loads, so the file is there before the browser
 * starts. With `%noloop`, Chromium plays it once.
 */
const launch = wholeBrowser.launchOptions
test.use({
  stored: plans,
  launchOptions: {
    ...launch,
    args: [
      ...(launch.args ?? []),
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-audio-capture=${toneFile()}%noloop`,
    ],
  },
})

/** For how many seconds the recording holds the tone. */
const secondsOfTone = async (page: Page, recording: File) =>
  page.evaluate(
    async ([hertz = 0, ...bytes]) => {
      // Decoding converts to the rate of the context, so a tenth of a second is 4800 samples
      // whatever the recording used. The bytes arrive as plain numbers because `evaluate` cannot
      // hand a File to the page.
      const sound = await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(new Uint8Array(bytes).buffer)
      const values = sound.getChannelData(0)
      const tenths = Array.from({ length: sound.duration * 10 }, (_, at) => values.slice(at * 4800, (at + 1) * 4800))
      // Counts the steps from zero or below to above zero, one for each wave: 44 in a tenth of a
      // second at 440 hertz.
      const wavesIn = (tenth: Float32Array) =>
        tenth.filter((value, at) => value > 0 && (tenth[at - 1] ?? 0) <= 0).length
      // 44 waves × 10 give 440. The tolerance of 10 lets 43 to 45 waves pass, so a tenth that cuts
      // a wave still counts, and silence does not. Twenty such tenths make 2 seconds.
      return tenths.filter(tenth => Math.abs(wavesIn(tenth) * 10 - hertz) <= 10).length / 10
    },
    [tone.hertz, ...new Uint8Array(await recording.arrayBuffer())],
  )

/**
 * `answer` is spread last, so a list it brings replaces the empty one.
 */
const reply = (answer: object) => JSON.stringify({ newTasks: [], edits: [], ...answer })
const bank = reply({ newTasks: [{ title: 'call the bank', date: '2026-03-12', time: '15:00' }] })
const heard = (page: Page, text: string) => page.locator('q', { hasText: text })

test.beforeEach(async ({ page, context, ai }) => {
  await context.grantPermissions(['microphone'])
  // An init script takes effect at the next navigation, so this has to precede `openWith`.
  await watchMicrophones(page)
  await openWith(page, withAi(ai.address), '/?layout=classic')
})

test('what is said while Space is held is understood, looked over and planned', async ({ page, ai }) => {
  ai.next.push('call the bank tomorrow at three, and move the standup to Friday')
  ai.next.push(
    reply({
      newTasks: [
        { title: 'call the bank', date: '2026-03-12', time: '15:00' },
        { title: 'buy stamps', date: null, time: null },
      ],
      edits: [{ action: 'move', taskMatch: 'standup', date: '2026-03-13', time: null }],
    }),
  )
  await openVoice(page)
  await page.keyboard.down('Space')
  await expect(page.getByText('Recording...')).toBeVisible()
  // After 2.3 seconds the tone of 2 seconds is over, and the key may go up.
  await page.waitForTimeout(tone.seconds * 1000 + 300)
  await page.keyboard.up('Space')
  await expect(heard(page, 'call the bank tomorrow at three, and move the standup to Friday')).toBeVisible()
  // One microphone was opened, and it is off again.
  expect(await trackStates(page)).toEqual([false])
  expect(ai.asked[0]?.recording?.name).toBe('recording.webm')
  // More than 1.6 of the 2 seconds must have survived, which leaves room for losses at the edges.
  expect(await secondsOfTone(page, ai.asked[0]?.recording as File)).toBeGreaterThan(tone.seconds - 0.4)

  await expectAccessible(page)
  await expect(page.getByRole('button', { name: 'Apply All (3)' })).toBeVisible()
  const correct = page.getByRole('button', { name: 'Edit: Call the bank' })
  await correct.press('Enter')
  await page.getByRole('button', { name: 'Time, 3:00 PM' }).press('Enter')
  const picker = page.getByRole('dialog', { name: 'Set time' })
  // The picker keeps the half of the day when the hour changes, so 3:00 PM becomes 16:00.
  await picker.getByRole('button', { name: '4', exact: true }).press('Enter')
  await picker.getByRole('button', { name: 'OK' }).press('Enter')
  await page.getByRole('button', { name: 'Done' }).press('Enter')
  // Beside it stands the button that takes the task out.
  await expect(correct).toBeFocused()
  await page
    .getByRole('listitem')
    .filter({ hasText: 'Buy stamps' })
    .getByRole('button', { name: 'Remove' })
    .press('Enter')
  // Two new tasks and one move made 3; without the stamps, 2 are left.
  await expect(page.getByRole('button', { name: 'Apply All (2)' })).toBeVisible()
  await page.getByRole('button', { name: 'Apply All (2)' }).press('Enter')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  const dates = async () => {
    const tasks: Record<string, string>[] = await readStored(page, 'dar-adarave-tasks')
    return Object.fromEntries(tasks.map(({ title, date, startTime }) => [title, `${date} ${startTime}`]))
  }
  // Polled, since storage may be written after the dialog has gone. The move named no time, so the
  // standup keeps its 10:00 on the new day.
  await expect
    .poll(dates)
    .toMatchObject({ 'Call the bank': '2026-03-12 16:00', 'Team standup #work': '2026-03-13 10:00' })
  await page.keyboard.press('Control+z')
  // One undo takes back both changes. `toEqual` also fails if the bank task is still there, which
  // `toMatchObject` would let pass.
  await expect.poll(dates).toEqual({ 'Team standup #work': '2026-03-11 10:00', 'Write the report': '2026-03-11 14:00' })
})

test('Gemini gets a recording as WAV', async ({ page, ai }) => {
  const config = { enabled: true, provider: 'gemini', apiKey: 'k3y', model: 'small' }
  // Opens the page again, so that these settings take the place of those from `beforeEach`.
  await openWith(page, { 'dar-adarave-ai-config': JSON.stringify(config) }, '/?layout=classic')
  ai.next.push('call the bank', bank)
  await openVoice(page)
  await page.keyboard.down('Space')
  await expect(page.getByText('Recording...')).toBeVisible()
  await page.waitForTimeout(tone.seconds * 1000 + 300)
  await page.keyboard.up('Space')
  await expect(heard(page, 'call the bank')).toBeVisible()
  const recording = ai.asked[0]?.recording as File
  expect(recording.type).toBe('audio/wav')
  expect(await secondsOfTone(page, recording)).toBeGreaterThan(tone.seconds / 2)
})

test('whoever closes the dialog is heard no more, and nothing is sent', async ({ page, ai }) => {
  // While the browser asks.
  await openVoice(page)
  await askFirst(page)
  await recordButton(page).click()
  await expect(page.getByText('Waiting for the microphone')).toBeVisible()
  await page.keyboard.press('Escape')
  await openVoice(page)
  await answerQuestion(page)
  // The permission comes after its dialog was closed. The microphone is then noted first and
  // turned off after, hence the poll.
  await expect.poll(() => trackStates(page)).toEqual([false])

  // While somebody speaks.
  await recordButton(page).click()
  await expect(page.getByText('Recording...')).toBeVisible()
  // The list keeps the order of opening: the first microphone stays off while the second is on.
  expect(await trackStates(page)).toEqual([false, true])
  await page.getByRole('button', { name: 'Close' }).click()
  expect(await trackStates(page)).toEqual([false, false])
  await openVoice(page)
  expect(ai.asked).toEqual([])

  // While the words are awaited: they would be those of an earlier sentence.
  ai.next.push('silence')
  await recordButton(page).click()
  await expect(page.getByText('Recording...')).toBeVisible()
  await recordButton(page).click()
  // The request must have arrived before the dialog closes, or no answer would be left to come
  // late.
  await expect.poll(() => ai.asked.length).toBe(1)
  await page.keyboard.press('Escape')
  await openVoice(page)
  await ai.speak('an old sentence')
  // Gives the late words time to show up or to cause a second request, which the next lines rule
  // out.
  await page.waitForTimeout(300)
  await expect(recordButton(page)).toBeVisible()
  expect(ai.asked).toHaveLength(1)
  expect(await trackStates(page)).toEqual([false, false, false])
})

test('a microphone that goes in the middle loses no word, and a lost recording is sent again', async ({
  page,
  context,
  ai,
}) => {
  await openVoice(page)
  ai.next.push({ status: 400, message: 'Too busy to listen.' })
  await recordButton(page).click()
  await expect(page.getByText('Recording...')).toBeVisible()
  await page.waitForTimeout(500)
  // The user takes the permission back, and so the browser its microphone.
  await context.clearPermissions()
  // Nobody pressed stop: losing the microphone ended the recording and sent it, and the queued 400
  // was the answer.
  await expect(page.getByRole('alert')).toHaveText('Transcription failed: Too busy to listen.')
  await expectAccessible(page)
  ai.next.push('call the bank', bank)
  await page.getByRole('button', { name: 'Send again' }).click()
  await expect(heard(page, 'call the bank')).toBeVisible()
  // The second request carries the same sound as the first, not a new recording.
  expect(await ai.asked[1]?.recording?.text()).toBe(await ai.asked[0]?.recording?.text())
})

test('a network that goes while somebody speaks, or in the middle of the upload, loses no word', async ({
  page,
  context,
  ai,
}) => {
  const isTold = async () => {
    // It is tried four times.
    for (const _ of [1, 2, 4]) await page.clock.runFor(4000)
    await expect(page.getByRole('alert')).toContainText('Check your connection and try again.')
    expect(await trackStates(page)).not.toContain(true)
    // Back online, so that the caller's "Send again" can get through.
    await context.setOffline(false)
  }
  await openVoice(page)
  await recordButton(page).click()
  await expect(page.getByText('Recording...')).toBeVisible()
  await context.setOffline(true)
  await recordButton(page).click()
  await isTold()
  // The network went before the recording ended, so no try arrived.
  expect(ai.asked).toEqual([])

  ai.next.push('silence')
  await page.getByRole('button', { name: 'Send again' }).click()
  // Here the upload has to arrive first, so that the line is cut during a request and not before
  // it.
  await expect.poll(() => ai.asked.length).toBe(1)
  await context.setOffline(true)
  await ai.speak('cut line')
  await isTold()
  ai.next.push('call the bank', bank)
  await page.getByRole('button', { name: 'Send again' }).click()
  await expect(heard(page, 'call the bank')).toBeVisible()
})

test('a Space that is released in another window ends the recording', async ({ page, ai }) => {
  ai.next.push('call the bank', bank)
  await openVoice(page)
  // On the button, it comes as a key and as a press.
  await recordButton(page).focus()
  await page.keyboard.down('Space')
  await expect(page.getByText('Recording...')).toBeVisible()
  // The words appear while Space is still down, so it is the blur that ended the recording.
  await page.evaluate(() => void window.dispatchEvent(new Event('blur')))
  await expect(heard(page, 'call the bank')).toBeVisible()
  await page.keyboard.up('Space')
  // A single entry shows that the late release of the key did not open a second microphone.
  expect(await trackStates(page)).toEqual([false])

  // So does a phone that is put away.
  await page.getByRole('dialog').getByRole('button', { name: 'Back' }).click()
  ai.next.push('buy stamps', reply({ newTasks: [{ title: 'buy stamps' }] }))
  await recordButton(page).click()
  await expect(page.getByText('Recording...')).toBeVisible()
  await page.evaluate(() => {
    // An own property hides the getter of the prototype, and the page stays hidden for the rest of
    // the test.
    Object.defineProperty(document, 'visibilityState', { value: 'hidden' })
    document.dispatchEvent(new Event('visibilitychange'))
  })
  expect(await trackStates(page)).toEqual([false, false])
  await expect(heard(page, 'buy stamps')).toBeVisible()
})

test('without the permission, the dialog says how to give it', async ({ page, context }) => {
  // Takes back what `beforeEach` granted.
  await context.clearPermissions()
  await openVoice(page)
  await recordButton(page).click()
  await expect(page.getByRole('alert')).toContainText('Please allow microphone permissions')
})
