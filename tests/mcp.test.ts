/*
 * Lets real MCP clients talk to a server of the test's own, while the planner open in a browser
 * page gives the answers. A test opens the settings, consents, copies the token and connects with
 * it; from then on each request travels from the client through the server to a page and back.
 * What it changed is checked on the cards, in the storage and in the list of changes that can be
 * undone. The later tests break this path at different points: a restart, a closed window, a lost
 * answer, a password, an erased app.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { StdioClientTransport } from '@modelcontextprotocol/client/stdio'
import type { Page } from '@playwright/test'
import { test as base, expect, expectAccessible, guest, readStored } from './fixture'
import { press } from './gestures'
import { type AssistantServer, byAddress, connect, openAssistantServer } from './ownAssistantServer'
import { button, card } from './syncSteps'

const lunch = { id: 'lunch', title: 'Lunch with Ann', date: '2026-03-11', startTime: '12:00', duration: 60 }

/**
 * Each test gets a server of its own, which is removed afterwards even if the test fails. So
 * consents and tokens never carry over from one test to the next.
 */
const test = base.extend<{ server: AssistantServer }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
  server: async ({}, use) => {
    const server = await openAssistantServer()
    await use(server)
    await server.remove()
  },
  // Makes relative addresses such as '/?layout=classic' lead to that server.
  baseURL: ({ server }, use) => use(server.address),
})
// The clipboard is needed because allowReading gets the token in no other way than by copying it.
test.use({
  stored: { ...guest, welcomeDismissed: 'true', 'dar-adarave-tasks': JSON.stringify([lunch]) },
  permissions: ['clipboard-read', 'clipboard-write'],
})

const settings = (page: Page) => page.getByRole('dialog', { name: 'Settings' })

async function openSection(page: Page) {
  // The wait starts before the page is opened, as the response could otherwise be over before
  // anyone listens. It is awaited before the settings open, so they show a server that has been
  // found.
  const found = page.waitForResponse(/local-bridge.json/)
  await page.goto('/?layout=classic')
  await found
  await press(page, 'Settings')
  await settings(page).getByRole('button', { name: 'Local Integrations' }).press('Enter')
}

/** Answers the token, as the user copies it. */
async function allowReading(page: Page): Promise<string> {
  // Needs the section that openSection leaves open. The choice alone is not enough: the consent
  // has to be confirmed before there is a token to copy.
  await page.getByRole('radio', { name: /^Tolvane data only/ }).click()
  await press(page, 'I understand, enable read access')
  await press(page, 'Copy token')
  return page.evaluate(() => navigator.clipboard.readText())
}

async function allowChanges(page: Page) {
  const allowed = page.getByRole('switch', { name: 'Allow schedule changes' })
  // The click only asks; the switch turns on once the warning is confirmed, which is why its state
  // is awaited at the end.
  await allowed.click()
  await press(page, 'I understand, allow changes')
  await expect(allowed).toBeChecked()
}

/** As clients do that only start programs. */
const asProgram = ({ endpoint }: AssistantServer, token: string) =>
  new StdioClientTransport({
    command: process.execPath,
    args: ['scripts/mcpBridge.mjs'],
    env: { MCP_ADDRESS: endpoint, MCP_TOKEN: token },
  })

/**
 * Stands outside the settings, and its title tells how many changes can be undone.
 */
const status = (page: Page) => button(page, 'MCP server status')

test('an assistant reads the plans and changes them before the user’s eyes', async ({ page, context, server }) => {
  // Triples the time limit for this long walk through all steps.
  test.slow()
  await openSection(page)
  const token = await allowReading(page)
  await expect(page.getByText('MCP server running')).toBeVisible()
  const { ask, client } = await connect(byAddress(server, token))
  // The server lists its tools with a prefix, while ask is given the names without it.
  expect((await client.listTools()).tools.map(({ name }) => name)).toContain('tolvane_get_goal_progress')
  expect(await ask('get_day', { date: lunch.date })).toMatchObject({ blocks: [{ title: 'Lunch with Ann' }] })
  expect((await ask('get_week', { date: lunch.date })).days).toHaveLength(7)
  expect(await ask('list_unscheduled')).toEqual({ items: [] })
  expect(await ask('get_goal_progress')).toEqual({ goals: [], standalone_projects: [] })
  // The consent to read does not include changes; the same request works after allowChanges.
  await expect(ask('create_task', { title: 'Call the bank' })).rejects.toThrow('The user has not allowed changes')

  await allowChanges(page)
  await expectAccessible(page)
  await press(page, 'Close')
  const time = { date: lunch.date, start_time: '10:00' }
  // The id that comes back serves both as block_id and as task_id in the requests below.
  const { block } = await ask('create_task', { title: 'Call the bank', schedule: { ...time, duration_minutes: 30 } })
  await expect(card(page, 'Call the bank')).toContainText('10:00')
  await ask('move_block', { block_id: block.id, date: lunch.date, start_time: '11:00' })
  await expect(card(page, 'Call the bank')).toContainText('11:00')
  await ask('update_task', { task_id: block.id, set: { title: 'Write to the bank' } })
  await expect(card(page, 'Write to the bank')).toBeVisible()
  await ask('set_completion', { task_id: block.id, completed: true })
  await expect(button(card(page, 'Write to the bank'), 'Mark incomplete')).toBeVisible()

  // The plans live in the browser, so with the last page closed nobody can answer, although server
  // and client are still connected.
  await page.close()
  await expect(ask('get_day')).rejects.toThrow(
    `The planner has to be open to answer. Ask the user to open it at ${server.address}`,
  )
  // Takes over with the same token and client: the consent is kept in the browser context, not in
  // the page that was closed.
  const again = await context.newPage()
  await again.goto('/?layout=classic')
  await expect(card(again, 'Write to the bank')).toContainText('11:00')

  // The list of changes outlives the page, and what the user does meanwhile outlives its undoing.
  await ask('create_task', { title: 'Buy bread' })
  await status(again).click()
  const panel = again.getByRole('dialog', { name: 'MCP server on' })
  // Create, move, update and complete for the bank task, then the bread: five, four of them made
  // while the first page was open.
  await expect(panel).toContainText('5 changes made by MCP this session')
  // What is done stands pale behind it.
  await expectAccessible(again, 'main, aside')
  await button(panel, 'Undo: Buy bread').click()
  await expect(panel).toContainText('Undid 1 change to Buy bread.')
  // The pressed button is gone with its row. The four changes left belong to one task and share a
  // single button, which gets the focus.
  await expect(panel.getByRole('listitem').getByRole('button')).toBeFocused()
  expect(await ask('list_unscheduled')).toEqual({ items: [] })
  await button(panel, 'Undo all (4)').click()
  await expect(panel).toContainText('Undid 4 changes.')
  await expect(card(again, 'Write to the bank')).toHaveCount(0)
  // The lunch was there before the assistant came, so undoing everything must not touch it.
  await expect(card(again, 'Lunch with Ann')).toHaveCount(1)

  await button(panel, 'Turn off').click()
  await expect(panel).toBeHidden()
  await expect(status(again)).toBeHidden()
  // Rejects although a page is still open, so it is the switch that refuses.
  await expect(ask('get_day')).rejects.toThrow()
})

test('a program between them lets in those that only start programs, also after a restart', async ({
  page,
  server,
}) => {
  await openSection(page)
  const token = await allowReading(page)
  const { ask, client } = await connect(asProgram(server, token))
  const titles = async () =>
    (await ask('get_day', { date: lunch.date })).blocks.map(({ title }: { title: string }) => title)
  expect(await titles()).toEqual(['Lunch with Ann'])
  // Neither client nor page is opened again: both must find the restarted server by themselves,
  // and the token must still be valid there.
  await server.restart()
  // The page looks for its line every few seconds, by its own clock.
  await page.clock.fastForward(4000)
  expect(await titles()).toEqual(['Lunch with Ann'])
  // Closing the client also ends the program that it started.
  await client.close()
})

test('a new token works at once, and a server that was late is found', async ({ page, server }) => {
  let refused = 0
  // The count is still 0 at the first request, which is broken off; all later ones go through.
  // openSection cannot be used here, since it waits for the response that never comes.
  await page.route('**/local-bridge.json', route => (refused++ ? route.continue() : route.abort()))
  await page.goto('/?layout=classic')
  await expect.poll(() => refused).toBe(1)
  await press(page, 'Settings')
  await settings(page).getByRole('button', { name: 'Local Integrations' }).press('Enter')
  await allowReading(page)
  await expect(page.getByText('MCP server running')).toBeVisible()
  // From here on, nothing that waits for a moment comes.
  await page.clock.pauseAt(new Date(await page.evaluate(() => Date.now() + 1000)))
  await press(page, 'Rotate')
  await expect(page.getByText(/^New token generated/)).toBeVisible()
  await press(page, 'Copy token')
  const { ask } = await connect(byAddress(server, await page.evaluate(() => navigator.clipboard.readText())))
  expect(await ask('get_day', { date: lunch.date })).toMatchObject({ blocks: [{ title: 'Lunch with Ann' }] })
})

test('of several windows one answers, and all of them know what is allowed', async ({ page, context, server }) => {
  await openSection(page)
  const { ask } = await connect(byAddress(server, await allowReading(page)))
  // Opened before changes are allowed, so it has to learn of that, and of the change itself, from
  // the other window.
  const second = await context.newPage()
  await second.goto('/?layout=classic')
  await expect(status(second)).toBeVisible()
  await allowChanges(page)
  await ask('create_task', { title: 'Buy bread' })
  await expect(status(second)).toHaveAttribute('title', /1 undoable change$/)
  // The first window is gone, so the answer can only come from the second.
  await page.close()
  expect(await ask('list_unscheduled')).toMatchObject({ items: [{ title: 'Buy bread' }] })
})

test('a change whose answer was lost on its way is made once, and can be undone', async ({ page, server }) => {
  await openSection(page)
  const { ask } = await connect(byAddress(server, await allowReading(page)))
  await allowChanges(page)
  let lost = 0
  // Only requests that carry an answer are counted, and just the first of them is broken off. The
  // change is then already made in the page, but the server does not know it.
  await page.route('**/api/assistants', route =>
    route.request().postData()?.includes('"type":"answer"') && !lost++ ? route.abort() : route.continue(),
  )
  // The catch is attached at once, because the request fails while the test is busy with other
  // steps.
  const asked = ask('create_task', { title: 'Buy bread' }).catch(() => 'cut')
  await expect.poll(() => lost).toBe(1)
  // The page then opens a new line.
  await press(page, 'Rotate')
  expect(await asked).toBe('cut')
  // One entry here and one task in the storage: the new line did not make the same change again.
  await expect(status(page)).toHaveAttribute('title', /1 undoable change$/)
  expect(await readStored(page, 'dar-adarave-unscheduled')).toMatchObject([{ title: 'Buy bread' }])
})

test('a change stands in the list also when the page was left before it could tell of it', async ({ page, server }) => {
  await openSection(page)
  const { ask } = await connect(byAddress(server, await allowReading(page)))
  await allowChanges(page)
  const isAnswer = /"type":"answer"/
  // Listens before the request is made, so that the first failure cannot be missed.
  const lost = page.waitForEvent('requestfailed', request => isAnswer.test(request.postData() ?? ''))
  // Unlike in the test above, every answer fails for as long as this stands. It is lifted before
  // the reload, so the fresh page can answer the request still waiting.
  await page.route('**/api/assistants', route =>
    isAnswer.test(route.request().postData() ?? '') ? route.abort() : route.continue(),
  )
  const asked = ask('create_task', { title: 'Buy bread' })
  await lost
  await page.unrouteAll()
  await page.reload()
  // The same request, made before the reload, is answered after it. The change was stored before
  // the page was left, and its entry must be there as well.
  expect(await asked).toMatchObject({ task: { title: 'Buy bread' }, replayed: false })
  await expect(status(page)).toHaveAttribute('title', /1 undoable change$/)
})

test('where the relays have a password, the first consent waits for it', async ({ page, server }) => {
  // Set before the page opens, and taken back in the finally block, because tests that follow in
  // the same process would inherit it.
  process.env.RELAY_PASSWORD = 'open sesame'
  try {
    await openSection(page)
    const password = page.getByLabel('Password of this page’s server')
    await expect(password).toBeVisible()
    // The steps of allowReading are written out here, as without the password there would be no
    // token to copy yet.
    await page.getByRole('radio', { name: /^Tolvane data only/ }).click()
    await press(page, 'I understand, enable read access')
    await expect(page.getByRole('alert')).toContainText('only with its password. Enter it in the settings.')
    await expectAccessible(page)
    await password.fill('open sesame')
    await password.press('Enter')
    await expect(password).toBeHidden()
    await expect(page.getByRole('alert')).toHaveCount(0)
    const { ask } = await connect(byAddress(server, await allowReading(page)))
    expect(await ask('get_day', { date: lunch.date })).toMatchObject({ blocks: [{ title: 'Lunch with Ann' }] })
    // Its key is enough from now on.
    process.env.RELAY_PASSWORD = 'another'
    await allowChanges(page)
    const off = page.getByRole('radio', { name: /^Off/ })
    // Turning everything off and on again must work without asking for the new password.
    await off.click()
    await expect(off).toBeChecked()
    await allowReading(page)
  } finally {
    delete process.env.RELAY_PASSWORD
  }
})

test('erasing everything shuts the assistants out', async ({ page, server }) => {
  await openSection(page)
  // The client is not used again; it makes sure that there is a working access to shut.
  await connect(byAddress(server, await allowReading(page)))
  const kept = await page.evaluate(() => localStorage.getItem('tolvane-assistant-secrets'))
  // The secrets are not in the storage as readable text.
  expect(kept).toMatch(/^sealed:/)
  await press(page, 'Close')
  await page.keyboard.press('b')
  await press(page, 'Reset App Data')
  await press(page, 'Erase everything')
  await expect(button(page, '先本机体验')).toBeVisible()
  // Any status, even a refusal, would mean that something still listens there. Only a failed
  // connection counts as closed, and that may take a moment.
  await expect
    .poll(() =>
      fetch(server.endpoint).then(
        ({ status }) => status,
        () => 'closed',
      ),
    )
    .toBe('closed')
  // The folder stays until the fixture removes it, so what the server has kept on disk can still
  // be read.
  expect(await readFile(join(server.folder, 'access.json'), 'utf8')).not.toContain('Hash')
})
