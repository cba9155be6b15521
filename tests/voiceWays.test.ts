import type { Page } from '@playwright/test'
import { test } from './aiFixture'
import { joinWindows } from './desktopShell'
import { expect, expectAccessible, installBridges, openWith, phone, readStored, wholeBrowser } from './fixture'
import { callsOf, openVoice, plans, recordButton, say, standInRecogniser, tell, textField, withAi } from './voiceSteps'

// Where the planner has no microphone of its own, others listen for it, or the user types.

test.use({ ...wholeBrowser, stored: plans })

const heard = (page: Page, text: string) => page.locator('q', { hasText: text })
/**
 * `key` picks the list, so a test can tell planned tasks from unscheduled ones.
 */
const titles = async (page: Page, key: string) =>
  ((await readStored(page, key)) as { title: string }[]).map(({ title }) => title)

test("the browser's own recogniser hears a task, and a failure loses no word", async ({ page, ai }) => {
  // No AI settings are stored here, so the words come from the recogniser and `ai.asked` has to
  // stay empty to the end.
  await page.addInitScript(standInRecogniser)
  await page.goto('/?layout=classic')
  await openVoice(page)
  await recordButton(page).click()
  await expect(page.getByText('Recording...')).toBeVisible()
  // Each result carries the whole sentence so far. The second call therefore replaces the unsure "
  // tomo" with the final " tomorrow at 3pm" and does not add to it.
  await say(page, 0, ['call mom'], ' tomo')
  await say(page, 0, ['call mom', ' tomorrow at 3pm'])
  await recordButton(page).click()
  expect(await callsOf(page, 0)).toEqual(['stop'])
  await tell(page, 0, 'end')
  await expect(heard(page, 'call mom tomorrow at 3pm')).toBeVisible()
  await page.keyboard.press('Enter')
  // The day and the hour have gone from the title into the plan.
  await expect.poll(() => titles(page, 'dar-adarave-tasks')).toContain('Call mom')

  // The end of one that was called off comes when the next has begun.
  await openVoice(page)
  await recordButton(page).click()
  // Each start adds a recogniser to the list, so index 1 is the second recording and index 2 the
  // third.
  await say(page, 1, ['never mind'])
  await page.keyboard.press('Escape')
  expect(await callsOf(page, 1)).toEqual(['abort'])
  await openVoice(page)
  await recordButton(page).click()
  // This belongs to recogniser 1, while number 2 is already listening. If the dialog took it for
  // its own, the new recording would stop here.
  await tell(page, 1, 'end')
  await expect(page.getByText('Recording...')).toBeVisible()
  await say(page, 2, ['buy milk'], ' and bre')
  await tell(page, 2, 'error', { error: 'network' })
  await expect(page.getByRole('alert')).toContainText("couldn't reach its speech recognition service")
  // Both the final "buy milk" and the unsure " and bre" are kept, so the user can finish the
  // sentence by hand.
  await expect(textField(page)).toHaveValue('buy milk and bre')
  expect(ai.asked).toEqual([])
})

test('a refusal is told, and what was typed stays', async ({ page, ai }) => {
  await openWith(page, withAi(ai.address), '/?layout=classic')
  await openVoice(page)
  // A key on a button belongs to the button.
  await page.getByRole('button', { name: 'Or type instead' }).press('Space')
  await textField(page).fill('Water the plants')
  // A click beside the dialog closes it; the typed text must still be there when it opens again.
  await page.mouse.click(5, 5)
  await openVoice(page)
  await expect(textField(page)).toHaveValue('Water the plants')
  await page.getByRole('button', { name: 'Use voice instead' }).click()
  // Space speaks from here on.
  await expect(recordButton(page)).toBeFocused()
  // The key "t" leads from speaking to typing, as the button does.
  await page.keyboard.press('t')
  await expect(textField(page)).toBeFocused()
  await page.getByRole('button', { name: 'Use voice instead' }).click()
  // This browser has no microphone to offer. The failure brings the text field back with its text,
  // so the user can go on typing.
  await recordButton(page).click()
  await expect(page.getByRole('alert')).toContainText('No microphone found')
  await expect(textField(page)).toHaveValue('Water the plants')
  await expectAccessible(page)
  expect(ai.asked).toEqual([])
})

/**
 * Has a priority and a deadline but neither date nor time, so the review offers the priority until
 * a time is set.
 */
const bank = '{"newTasks":[{"title":"call the bank","priority":3,"deadline":"2026-03-20"}],"edits":[]}'
/**
 * A name given as a string matches in part, so this still finds the button once the title is "Call
 * the bank at home".
 */
const correctBank = (page: Page) => page.getByRole('button', { name: 'Edit: Call the bank' })

/** Types what the model makes a task of, and begins to correct it. */
async function correctTitle(page: Page) {
  // The answer of the model must be queued by the caller beforehand. The fields are left open with
  // the new title in them, so each test can choose how to leave them.
  await page.getByRole('button', { name: 'Or type instead' }).click()
  await textField(page).fill('the bank')
  await textField(page).press('Enter')
  await correctBank(page).click()
  await page.getByRole('textbox', { name: 'Title' }).fill('Call the bank at home')
}

test('what was corrected outlives a slip beside the review, and Escape goes back step by step', async ({
  page,
  ai,
}) => {
  await openWith(page, withAi(ai.address), '/?layout=classic')
  await openVoice(page)
  ai.next.push(bank)
  await correctTitle(page)
  // In the review, a click beside the dialog must not close it, as it does while the user types:
  // the correction would be lost.
  await page.mouse.click(5, 5)
  await expect(page.getByRole('combobox', { name: 'Priority' })).toHaveValue('3')
  await page.getByRole('button', { name: 'Time, ––:––' }).click()
  await page.getByRole('dialog', { name: 'Set time' }).getByRole('button', { name: 'OK' }).click()
  // A task with a time has none.
  await expect(page.getByRole('combobox', { name: 'Priority' })).toHaveCount(0)
  // Three presses undo three layers: the fields, the review and then the dialog. The first one
  // keeps the corrections, as the new title and the missing priority and deadline show.
  await page.keyboard.press('Escape')
  await expect(correctBank(page)).toBeFocused()
  await expect(page.getByRole('listitem').filter({ hasText: 'Call the bank at home' })).not.toContainText(/High|Due/)
  await page.keyboard.press('Escape')
  // Back at the text, the field holds what was typed and not the corrected title.
  await expect(textField(page)).toHaveValue('the bank')
  await page.keyboard.press('Escape')
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('the review says why the model has not answered', async ({ page, ai }) => {
  await openWith(page, withAi(ai.address), '/?layout=classic')
  await openVoice(page)
  // The refusal of the model is not the end: the sentence is parsed without it, and the review
  // names the reason.
  ai.next.push({ status: 400, message: 'Out of credits.' })
  await page.getByRole('button', { name: 'Or type instead' }).click()
  await textField(page).fill('Water the plants')
  await textField(page).press('Enter')
  await expect(page.getByText('AI parsing error: Out of credits. Parsed without AI instead.')).toBeVisible()
  await expectAccessible(page)
})

test("a browser's recogniser that may not listen says so", async ({ page }) => {
  await page.goto('/?layout=classic')
  await openVoice(page)
  await recordButton(page).click()
  await expect(page.getByRole('alert')).toContainText('Microphone access denied')
})

test('without anybody to listen, the sentence is typed, also without a network', async ({ page, context }) => {
  // Both names are taken away before the planner can look for them, so it finds no recogniser and
  // opens with the text field.
  await page.addInitScript(() =>
    Object.assign(window, { SpeechRecognition: undefined, webkitSpeechRecognition: undefined }),
  )
  await page.goto('/?layout=classic')
  await openVoice(page)
  await expect(page.getByText('Voice recording is not available on this device.')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Use voice instead' })).toHaveCount(0)
  // The page has loaded by now; what follows, from parsing to storing, must do without the
  // network.
  await context.setOffline(true)
  await expect(textField(page)).toBeFocused()
  await page.keyboard.type('call mom tomorrow at 3pm')
  await page.keyboard.press('Enter')
  // Escape closes the fields, and not what was looked over so far.
  const correct = page.getByRole('button', { name: 'Edit: Call mom' })
  await correct.press('Enter')
  await page.keyboard.press('Escape')
  await expect(correct).toBeFocused()
  // "Back" leads from the review to the text, which is still there: Enter alone brings the same
  // sentence up again.
  await page.getByRole('dialog').getByRole('button', { name: 'Back' }).press('Enter')
  await textField(page).press('Enter')
  await expect(heard(page, 'call mom tomorrow at 3pm')).toBeVisible()
  await page.keyboard.press('Enter')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect.poll(() => titles(page, 'dar-adarave-tasks')).toContain('Call mom')
  // Applied, the text is done with.
  await openVoice(page)
  // An applied sentence must not return, unlike one whose dialog was merely closed.
  await expect(textField(page)).toHaveValue('')
  await textField(page).fill('gym every Monday')
  await textField(page).press('Enter')
  // The plans lie on Wednesday, March 11, 2026, so the first Monday to come is March 16.
  await expect(page.getByRole('listitem').getByText('Mon, Mar 16')).toBeVisible()
})

test.describe('on a phone', () => {
  test.use(phone)

  test('a tap on the widget is enough, and Back calls everything off', async ({ page, ai }) => {
    const calls = await installBridges(page, () => {
      // The action is taken from the list when it is asked for. Later questions get an empty
      // string, so one tap on the widget starts one recording.
      const asked = ['{"action":"voice_input"}']
      return {
        TolvaneNative: {
          getPendingAction: () => asked.pop() ?? '',
          startRecording: () => 'ok',
          stopRecording: () => 'data:audio/aac;base64,aHVtbQ==',
        },
      }
    })
    const stops = () => calls.filter(([name]) => name === 'TolvaneNative.stopRecording').length
    ai.next.push('paint the fence on Friday')
    ai.next.push('{"newTasks":[],"edits":[{"action":"move","taskMatch":"fence","date":"2026-03-13","time":"10:00"}]}')
    await openWith(page, withAi(ai.address), '/?layout=classic')
    await expect(page.getByText('Recording...')).toBeVisible()
    // The widget has already begun the recording, so this tap ends it.
    await recordButton(page).tap()
    await expect(heard(page, 'paint the fence on Friday')).toBeVisible()
    // The bridge hands over a data URL of type audio/aac; the service gets its decoded bytes as an
    // m4a file.
    expect(ai.asked[0]?.recording).toMatchObject({ name: 'recording.m4a', type: 'audio/m4a' })
    expect(await ai.asked[0]?.recording?.text()).toBe('humm')
    await expectAccessible(page)
    await page.getByRole('button', { name: 'Apply Edit' }).tap()
    // With a date and a time, the fence moves from the unscheduled tasks to the planned ones.
    await expect.poll(() => titles(page, 'dar-adarave-tasks')).toContain('Paint the fence')

    await page.getByRole('button', { name: 'Voice task input' }).tap()
    await recordButton(page).tap()
    await expect(page.getByText('Recording...')).toBeVisible()
    await page.goBack()
    await expect(page.getByRole('dialog')).toHaveCount(0)
    // The first stop ended the sentence that was sent, the second came from going back. The
    // recorder must be stopped even if nobody wants its sound.
    await expect.poll(stops).toBe(2)
    // The two requests are the transcription and the model's answer for the first sentence; the
    // second recording added none.
    expect(ai.asked).toHaveLength(2)
  })

  test('Back goes step by step, and the cross closes the dialog from anywhere', async ({ page, ai }) => {
    await openWith(page, withAi(ai.address), '/?layout=classic')
    const open = page.getByRole('button', { name: 'Voice task input' })
    await open.tap()
    // Two answers, because the same text is sent again after going back to it.
    ai.next.push(bank, bank)
    await correctTitle(page)
    await page.goBack()
    await expect(correctBank(page)).toBeVisible()
    // A tap beside the review changes nothing, so the next step back still leads to the text.
    await page.touchscreen.tap(100, 10)
    await page.goBack()
    await expect(textField(page)).toHaveValue('the bank')
    await textField(page).press('Enter')
    await correctBank(page).tap()
    await page.getByRole('button', { name: 'Close' }).tap()
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await open.tap()
    // The cross closed the dialog from deep inside. If it had left steps in the history, this one
    // step back would not close the reopened dialog.
    await page.goBack()
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await expect(open).toBeVisible()
  })

  test('a widget has to wait for a form that is not saved', async ({ page }) => {
    await installBridges(page, () => {
      const asked: string[] = []
      // `tapWidget` and the bridge share one list, so the test can tap the widget long after the
      // page has opened.
      Object.assign(window, { tapWidget: () => asked.push('{"action":"voiceInput"}') })
      return {
        TolvaneNative: {
          getWidgetPendingAction: () => asked.pop() ?? '',
          supportsSpeechRecognition: () => 'true',
          startSpeechRecognition: () => 'ok',
        },
      }
    })
    await page.goto('/?layout=classic')
    await expect(page.getByRole('button', { name: 'Voice task input' })).toBeVisible()
    await page.keyboard.press('n')
    await page.getByRole('textbox', { name: 'Title' }).fill('Water the plants')
    await page.evaluate(() => {
      ;(window as unknown as { tapWidget(): void }).tapWidget()
      // Tells the planner that the app is in front again, which makes it ask for a pending action.
      document.dispatchEvent(new Event('tolvaneForeground'))
    })
    await page.clock.runFor(1000)
    // The form holds a title that is not saved, so the recording has to wait even though a second
    // has passed.
    await expect(recordButton(page)).toHaveCount(0)
    // Enter saves the form, and the action that was put off starts without another tap.
    await page.keyboard.press('Enter')
    await expect(page.getByText('Recording...')).toBeVisible()
  })

  test("what the phone's recogniser has heard counts when it falls silent", async ({ page }) => {
    const calls = await installBridges(page, () => ({
      TolvaneNative: {
        supportsSpeechRecognition: () => 'true',
        startSpeechRecognition: () => 'ok',
        cancelSpeechRecognition() {},
      },
    }))
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Voice task input' }).tap()
    await recordButton(page).tap()
    // The phone sends its events as JSON text. This one is partial, and no final one follows.
    await page.evaluate(() => globalThis.__speechEvent?.('{"status":"partial","text":"buy milk"}'))
    await recordButton(page).tap()
    // After the second tap nothing more comes from the phone. Ten seconds on the page's clock are
    // enough for the planner to give up waiting, take the partial words and cancel the recogniser.
    await page.clock.runFor(10_000)
    await expect(heard(page, 'buy milk')).toBeVisible()
    await expect.poll(() => calls.map(([name]) => name)).toContain('TolvaneNative.cancelSpeechRecognition')
  })
})

test('what is said to the tray stands in the main window', async ({ page, context }) => {
  // Scripts of the context run in both windows, in the order they were added: the bridge has to
  // exist before the next script gives it `speech`.
  await context.addInitScript(joinWindows, undefined)
  await context.addInitScript(() => {
    const speech = {
      supported: true,
      isOn: false,
      // `turn` is declared further down, which works because these functions run after the whole
      // script has.
      start: () => turn(true),
      stop: () => turn(false),
      cancel: () => turn(false),
    }
    const turn = (isOn: boolean) => {
      speech.isOn = isOn
    }
    // Keeps the planner's listener on `window`, so that the test can speak as the shell.
    const onEvent = (listener: unknown) => Object.assign(window, { hearShell: listener })
    Object.assign(window.DesktopShellBridge as object, { speech: Object.assign(speech, { onEvent }) })
  })
  await page.goto('/?layout=classic')
  await expect(page.locator('[data-task-id=report]').first()).toBeVisible()
  const tray = await context.newPage()
  await tray.setViewportSize({ width: 380, height: 640 })
  await tray.goto('/?tray')
  // Asks the shell and not the dialog: a closed panel must not leave the microphone on.
  const isOn = () =>
    tray.evaluate(() => (window.DesktopShellBridge as unknown as { speech: { isOn: boolean } }).speech.isOn)
  const openPanel = tray.getByRole('button', { name: 'Voice Input' })

  await openPanel.click()
  await expect(tray.getByText('Recording… tap to stop')).toBeVisible()
  expect(await isOn()).toBe(true)
  // The cross and Escape are tried in turn; both must turn the shell off, and after Escape the
  // focus returns to the button that opened the panel.
  await tray.getByRole('button', { name: 'Close' }).click()
  expect(await isOn()).toBe(false)
  await openPanel.press('Enter')
  await expect(tray.getByText('Recording… tap to stop')).toBeVisible()
  await tray.keyboard.press('Escape')
  expect(await isOn()).toBe(false)
  await expect(openPanel).toBeFocused()

  await openPanel.click()
  await expect(tray.getByText('Recording… tap to stop')).toBeVisible()
  await tray.evaluate(() =>
    (window as unknown as { hearShell(event: object): void }).hearShell({
      status: 'final',
      text: 'call mom tomorrow at 3pm',
    }),
  )
  await expect(heard(tray, 'call mom tomorrow at 3pm')).toBeVisible()
  await expectAccessible(tray)
  await tray.keyboard.press('Enter')
  // Spoken and confirmed in the tray, but read from the main window.
  await expect.poll(() => titles(page, 'dar-adarave-tasks')).toContain('Call mom')
  // After a reload the task can come from storage alone. It was said for tomorrow, so the arrow
  // key goes one day on.
  await page.reload()
  await page.keyboard.press('ArrowRight')
  await expect(page.locator('[data-task-id]').filter({ hasText: 'Call mom' }).first()).toBeVisible()
})
