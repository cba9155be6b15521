/*
 * Drives the AI settings and the features built on them through a real browser page, while the
 * `ai` fixture answers in place of a provider. A test queues answers in `ai.next` before the press
 * that asks, and reads what was sent from `ai.asked`; a queued 'silence' keeps a question open
 * until `ai.speak` ends it. Tests of the settings start without a configuration and build one by
 * hand, while the others load one through `withAi`. Results are checked on the screen and in the
 * stored records.
 */
import type { Page } from '@playwright/test'
import { test } from './aiFixture'
import type { AiAnswer } from './aiServer'
import { expect, expectAccessible, guest, installBridges, openWith, phone, readStored } from './fixture'
import { press } from './gestures'

const configKey = 'dar-adarave-ai-config'
/**
 * The weekly review and the known tags rest on this record: its date ends the week from 2026-03-05
 * to 2026-03-11, and `#work` in the title is where the tag "work" comes from.
 */
const report = { id: 'report', title: 'Write the report #work', date: '2026-03-11', startTime: '14:00', duration: 60 }
const stored = { ...guest, welcomeDismissed: 'true', 'dar-adarave-tasks': JSON.stringify([report]) }
/**
 * `fields` is spread last, so a test can replace the provider and keep the rest. The key is
 * written here in plain text, and the page is expected to seal it after loading.
 */
const withAi = (fields: object = {}) => ({
  ...stored,
  [configKey]: JSON.stringify({ enabled: true, provider: 'openai', apiKey: 'k3y', ...fields }),
})

test.use({ stored })

const section = (page: Page) => page.getByRole('dialog').getByRole('button', { name: 'AI Features' })
const card = (page: Page) => page.locator('[data-date-column] [data-task-id=report]')

/**
 * A key press waits for no element, so the card has to be visible first; pressed too early, `n`
 * could reach a page that does not listen yet.
 */
async function openForm(page: Page) {
  await expect(card(page)).toBeVisible()
  await page.keyboard.press('n')
}

test('by keys alone, the user names a provider and has it tried', async ({ page, ai }) => {
  const said: string[] = []
  // Listening starts before the first load, so that messages logged while the page starts are
  // searched for the key as well.
  page.on('console', message => said.push(message.text()))
  await page.goto('/?layout=classic')
  await press(page, 'Settings')
  await section(page).press('Enter')
  await page.getByRole('switch', { name: 'Enable AI features' }).press('Space')
  await page.getByLabel('Provider').selectOption('Anthropic')
  await page.getByLabel('API Key').pressSequentially('s3cret')
  await page.getByRole('button', { name: 'Test Connection' }).press('Enter')
  await expect(page.getByText('Connected', { exact: true })).toBeVisible()
  // An array in `toMatchObject` must also agree in length, so this proves that exactly one
  // question went out, with the key in the header this provider reads.
  expect(ai.asked).toMatchObject([{ service: 'anthropic', headers: { 'x-api-key': 's3cret' }, user: 'Test' }])

  await page.getByRole('button', { name: 'Fetch Models' }).press('Enter')
  await expect(page.getByText('2 models available')).toBeVisible()
  await page.getByLabel('Model', { exact: true }).selectOption('small (small)')
  await expectAccessible(page)

  // The error repeats the key on purpose: the page has to show the provider's message with the key
  // replaced by an ellipsis.
  ai.next.push({ status: 401, message: 'invalid x-api-key s3cret' })
  await page.getByRole('button', { name: 'Test Connection' }).press('Enter')
  await expect(page.getByText('invalid x-api-key …')).toBeVisible()
  await page.screenshot({ path: 'test-results/ai-settings.png' })

  // Another provider gets no key, and the first one finds its own again.
  await page.getByLabel('Provider').selectOption('OpenAI')
  await expect(page.getByLabel('API Key')).toHaveValue('')
  await page.getByLabel('Provider').selectOption('Anthropic')
  await expect(page.getByLabel('API Key')).toHaveValue('s3cret')

  // Saving may lag behind the screen. Without this wait, the search for the key below could pass
  // merely because nothing had been written yet.
  await expect.poll(async () => (await readStored(page, configKey)).provider).toBe('anthropic')
  // The whole store is searched as one string, so a key left under some other name would be found
  // too.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('s3cret')
  expect(said.join()).not.toContain('s3cret')
})

test('a model on a machine of the user is asked there, once it knows the page', async ({ page, ai, address }) => {
  await page.goto('/?layout=classic')
  await press(page, 'Settings')
  await section(page).press('Enter')
  await page.getByRole('switch', { name: 'Enable AI features' }).press('Space')
  await page.getByLabel('Provider').selectOption('Ollama (Local)')
  // The address ends in a slash here, and the path asserted later is `/api/chat`, so the slash
  // must not be doubled when the two are joined.
  await page.getByLabel('Ollama URL').fill(`${ai.address}/`)
  ai.state.mayAsk = false
  await press(page, 'Test Connection')
  // It is tried four times.
  for (const _ of [1, 2, 4]) await page.clock.runFor(4000)
  // The three runs above move the clock by 12 seconds in all, to get past the pauses between the
  // tries. The loop values themselves are not used.
  await expect(page.getByText('Could not reach Ollama')).toBeVisible()
  // The page names its own address, not that of the model, since this is the origin the user has
  // to allow.
  await expect(page.getByText(`OLLAMA_ORIGINS=${address}`)).toBeVisible()
  await page.screenshot({ path: 'test-results/ai-ollama.png' })
  await expectAccessible(page)
  ai.state.mayAsk = true
  await press(page, 'Test Connection')
  await expect(page.getByText('Connected', { exact: true })).toBeVisible()
  // One entry, though several tries came before: those made while `mayAsk` was false are not in
  // the list. The model was never chosen in this test, so it is the one the page falls back on.
  expect(ai.asked).toMatchObject([{ service: 'ollama', path: '/api/chat', model: 'llama3.2' }])

  await page.getByLabel('Provider').selectOption('Custom (OpenAI-compatible)')
  await page.getByLabel('API Key').fill('own')
  await page.getByLabel('Base URL').fill(`${ai.address}/v1/`)
  await press(page, 'Test Connection')
  await expect(page.getByText('Connected', { exact: true })).toBeVisible()
  // The question to Ollama is still in the list, so only the last entry is looked at.
  expect(ai.asked.at(-1)).toMatchObject({ path: '/v1/chat/completions', headers: { authorization: 'Bearer own' } })
  // Another server, another key.
  await page.getByLabel('Base URL').fill('https://ai.example/v1')
  // The click takes the focus out of the URL field. The key must then be emptied without the key
  // field losing the focus it has just received, and the earlier "Connected" must go, as it was
  // said of another server.
  await page.getByLabel('API Key').click()
  await expect(page.getByLabel('API Key')).toHaveValue('')
  await expect(page.getByLabel('API Key')).toBeFocused()
  await expect(page.getByText('Connected', { exact: true })).toHaveCount(0)
})

test('a new task gets its length and tags by the title that was sent', async ({ page, ai }) => {
  await openWith(page, withAi(), '/?layout=classic')
  await openForm(page)
  // As an earlier version has left it.
  await expect.poll(async () => (await readStored(page, configKey)).apiKey).toContain('sealed:')
  const title = page.getByRole('combobox', { name: 'Title' })
  const estimate = page.getByRole('button', { name: 'AI', exact: true })
  // Without a title there is nothing to estimate from.
  await expect(estimate).toBeDisabled()
  await title.fill('Paint the fence #Garden')
  // The answer is untidy in three ways: it is wrapped in a code fence, one tag carries its own
  // `#`, and one contains a space. The first two are tidied and the last tag is dropped, which
  // leaves 90 minutes, garden and home.
  ai.next.push('```json\n{"duration": 90, "tags": ["#garden", "home", "no tag"]}\n```')
  await estimate.press('Enter')
  await expect(page.getByText('90 min · #garden #home')).toBeVisible()
  await expectAccessible(page)
  await page.screenshot({ path: 'test-results/estimate.png' })
  // The tag is cut from the title before it is sent, and the known tags come from the stored
  // report.
  expect(ai.asked[0]?.user).toBe('Task: "Paint the fence"\nKnown tags: work')
  // Enter is sent to whatever has the focus, so this works only if the focus has moved to the
  // button that applies the estimate. `#Garden` already stands in the title, in another case, so
  // only `#home` is added.
  await page.keyboard.press('Enter')
  await expect(title).toHaveValue('Paint the fence #Garden #home')
  await expect(estimate).toBeFocused()

  // An answer that comes late is about another title.
  ai.next.push('silence')
  await page.keyboard.press('Enter')
  await title.fill('Call Ann')
  // The question was about the fence, but the title is now "Call Ann". Its 15 minutes must not be
  // offered for that.
  await ai.speak('{"duration": 15}')
  await expect(estimate).toBeEnabled()
  await expect(page.getByRole('button', { name: 'Apply' })).toHaveCount(0)
  // The text of a refusal is not taken for an estimate; the page says in its own words that the
  // model declined.
  ai.next.push({ text: 'I must not.', end: 'refusal' })
  await estimate.click()
  await expect(page.getByText('The model declined to answer this.')).toBeVisible()
})

test('a task becomes smaller ones, in one step that can be taken back', async ({ page, ai }) => {
  await openWith(page, withAi(), '/?layout=classic')
  await card(page).click({ button: 'right' })
  ai.next.push('silence')
  await press(page, 'Generate subtasks (AI)')
  const waiting = page.getByRole('button', { name: 'Generating subtasks...' })
  await expect(waiting).toBeVisible()
  // A second press asks nothing.
  await waiting.press('Enter')
  // Of three entries two survive: the blank title is dropped, while "Draft" is kept in spite of a
  // duration that is no number.
  await ai.speak(
    '{"subtasks": [{"title": "Outline", "duration": 30}, {"title": " "}, {"title": "Draft", "duration": "long"}]}',
  )
  await expect(page.getByRole('checkbox', { name: 'Mark subtask complete' })).toHaveCount(2)
  // A single entry shows that the second press was ignored. Unlike the estimate, this question
  // keeps the tag in the title.
  expect(ai.asked.map(({ user }) => user)).toEqual(['Task: "Write the report #work"'])
  const subtasks = async () => (await readStored(page, 'dar-adarave-tasks'))[0].subtasks
  expect(await subtasks()).toMatchObject([{ title: 'Outline', duration: 30 }, { title: 'Draft' }])

  // The JSON breaks off inside a string. Nothing of it may be added, so the two earlier subtasks
  // remain the last change.
  ai.next.push({ text: '{"subtasks": [{"title": "Half a', end: 'limit' })
  await press(page, 'Generate subtasks')
  await expect(page.getByText('The answer was cut off')).toBeVisible()
  await page.screenshot({ path: 'test-results/subtasks.png' })
  await page.keyboard.press('Escape')
  await page.keyboard.press('Control+z')
  // One undo empties the list, so both subtasks were added as a single step and the cut-off answer
  // left no step of its own.
  await expect.poll(subtasks).toEqual([])
})

test('the weekly review has a few words about the week', async ({ page, ai }) => {
  await openWith(page, withAi({ provider: 'gemini' }), '/?layout=classic')
  await press(page, 'Weekly Review')
  const answers: AiAnswer[] = [
    { status: 400, message: 'This model has no temperature.' },
    { thought: 'Hm.', text: 'A <b>calm</b> week.' },
  ]
  // Both answers are queued before the press: the first turns the question down, and the page has
  // to ask again by itself to get the second.
  ai.next.push(...answers)
  await press(page, 'Click here to see AI insights')
  // The tags must appear as written. If the answer were rendered as HTML, this text would not be
  // found.
  await expect(page.getByText('A <b>calm</b> week.')).toBeVisible()
  await page.screenshot({ path: 'test-results/ai-week.png' })
  expect(ai.asked.at(-1)?.user).toContain('Week: 2026-03-05 to 2026-03-11.')
  await expectAccessible(page, '[data-task-id], [data-day-header]')

  // Only whoever puts the review away is done with them.
  await page.keyboard.press('Escape')
  await press(page, 'Weekly Review')
  // No answer is queued and no button pressed in between, so the words were kept from before.
  // Escape hides the review, whereas its close button also clears them.
  await expect(page.getByText('A <b>calm</b> week.')).toBeVisible()
  await press(page, 'Close weekly review')
  await press(page, 'Weekly Review')
  await expect(page.getByRole('button', { name: 'Click here to see AI insights' })).toBeVisible()
})

test('an error that comes as an answer is none: the question is asked again', async ({ page, ai }) => {
  await openWith(page, withAi({ provider: 'openrouter' }), '/?layout=classic')
  await press(page, 'Weekly Review')
  ai.next.push({ status: 429, isHidden: true }, { text: 'A calm', end: 'error' }, 'A calm week.')
  await press(page, 'Click here to see AI insights')
  // The exact text matters: the broken "A calm" must be replaced by the third answer, not left
  // standing or put in front of it.
  await expect(page.getByText('A calm')).toHaveText('A calm week.')
  expect(ai.asked).toHaveLength(3)
})

test.describe('on a phone', () => {
  test.use(phone)
  test('a tile leads to the same settings', async ({ page, ai }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('navigation').getByRole('button', { name: 'Settings' }).click()
    // The tile's label carries the present state, which is off because no configuration is stored.
    await press(page, 'AI off')
    await page.getByRole('switch', { name: 'Enable AI features' }).click()
    // No provider is picked here, so the connection is tried with the one selected from the start.
    await page.getByLabel('API Key').fill('k3y')
    await press(page, 'Test Connection')
    await expect(page.getByText('Connected', { exact: true })).toBeVisible()
    expect(ai.asked).toHaveLength(1)
    await page.screenshot({ path: 'test-results/ai-phone.png' })
    await expectAccessible(page)
  })
})

test('where the store of the device allows no AI, there is nothing of it', async ({ page }) => {
  // The bridge has to be installed before the page opens. The stored configuration is complete and
  // enabled, so the country alone accounts for the missing AI.
  await installBridges(page, () => ({
    DesktopShellBridge: { isDesktopShell: true, getStorefrontCountry: () => Promise.resolve({ country: 'chn' }) },
  }))
  await openWith(page, withAi(), '/?layout=classic')
  await openForm(page)
  // The form is awaited first, because a count of zero would also hold before anything was drawn.
  // "Calendar Sync" serves the same end in the settings.
  await expect(page.getByRole('combobox', { name: 'Title' })).toBeVisible()
  await expect(page.getByRole('button', { name: 'AI', exact: true })).toHaveCount(0)
  await page.keyboard.press('Escape')
  await press(page, 'Settings')
  await expect(page.getByRole('dialog').getByRole('button', { name: 'Calendar Sync' })).toBeVisible()
  await expect(section(page)).toHaveCount(0)
})
