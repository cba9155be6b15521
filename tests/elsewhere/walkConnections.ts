/*
 * Connects the planner to outside services through its settings dialog and checks what comes back
 * on the page. Except for the vault and language tests, each test starts a local server, gives its
 * address or token to the planner, waits for text that can come from that server, and stops it in
 * its last line. The steps rely on road.ts, whose press waits for a control before clicking it, so
 * settings sections need no waits of their own.
 */
import { startAiServer } from '../aiServer'
import { guest, longDone } from '../fixture'
import { byAddress, connect, openAssistantServer } from '../ownAssistantServer'
import { startTodoistServer } from '../todoistServer'
import type { Tab } from './browsers'
import { choose, expect, fill, press, pressKeys, see, seeText, test, typeIntoDialog } from './road'

async function openSettings(tab: Tab, section: string) {
  await tab.open('/?layout=classic&view=day')
  await press(tab, 'Settings')
  await press(tab, section)
}

test('a notes vault is out of reach, which its settings say, and nothing else', async ({ tab }) => {
  await openSettings(tab, 'Obsidian Integration')
  await seeText(tab, 'Firefox and Safari do not support the File System Access API.')
  // Document order puts an outer section before those inside it, so findLast passes over an
  // enclosing section that contains the same word.
  const section = `[...document.querySelectorAll('section')].findLast(({ innerText }) => innerText.includes('Obsidian'))`
  expect(await tab.read(`${section}.querySelectorAll('p').length`)).toBe(2)
  expect(await tab.read(`${section}.querySelectorAll('button, input, textarea').length`)).toBe(0)
  await pressKeys(tab, 'Escape')
  await tab.type('n')
  await typeIntoDialog(tab, 'Water [[Garden]] at 11pm \n')
  await see(tab, `document.querySelector('[data-task-id]').innerText.includes('Water')`)
  expect(await tab.read(`document.body.innerHTML.includes('Obsidian')`)).toBe(false)
})

test('tasks come from Todoist', async ({ tab }) => {
  const todoist = await startTodoistServer()
  todoist.setProject('inbox', { name: 'Inbox' })
  // The Swedish locale writes dates as 2024-01-08. The zone is named because this line runs in
  // Node: at 23:30 UTC on 7 January it is already the 8th in Berlin.
  const date = new Date().toLocaleDateString('sv', { timeZone: 'Europe/Berlin' })
  todoist.setItem('milk', { content: 'Buy milk', due: { date } })
  await openSettings(tab, 'Todoist Sync')
  // Replaced after the page has opened, since a navigation brings a new window with its own fetch,
  // and before the token is used.
  await tab.read(`(ask => {
    window.fetch = (asked, init) => ask(String(asked).replace('https://api.todoist.com', '${todoist.address}'), init)
  })(fetch)`)
  await fill(tab, 'Personal API token', todoist.token)
  await press(tab, 'Connect and load preview')
  await seeText(tab, '1 active task')
  await press(tab, 'Sync now')
  await seeText(tab, 'Status: Request completed')
  await pressKeys(tab, 'Escape')
  await seeText(tab, 'Buy milk')
  todoist.stop()
})

test('a model on the same machine says how long a task takes', async ({ tab }) => {
  const ai = await startAiServer()
  await openSettings(tab, 'AI Features')
  await press(tab, 'Enable AI features')
  await choose(tab, 'Provider', 'Ollama (Local)')
  await fill(tab, 'Ollama URL', ai.address)
  await press(tab, 'Test Connection')
  await seeText(tab, 'Connected')
  await pressKeys(tab, 'Escape')
  await tab.type('n')
  await typeIntoDialog(tab, 'Paint the fence')
  // Queued before the press that asks for it. The duration 90 and the tag garden come back as "90
  // min · #garden".
  ai.next.push('{"duration": 90, "tags": ["garden"]}')
  await press(tab, 'AI')
  await seeText(tab, '90 min · #garden')
  ai.close()
})

// Takes openTab rather than tab, because the planner is served here by the assistant server: paths
// and stored data then belong to that address.
test('an assistant is let in, and reads the plans', async ({ elsewhere, openTab }) => {
  const server = await openAssistantServer()
  const tab = await openTab(elsewhere, server.address)
  await openSettings(tab, 'Local Integrations')
  await press(tab, 'Tolvane data only')
  await press(tab, 'I understand, enable read access')
  // Keeps a copy of the token in window.copied and still calls the real method, with its own
  // receiver, which a native method requires.
  await tab.read(`(write => {
    Clipboard.prototype.writeText = function (text) {
      window.copied = text
      return write.call(this, text)
    }
  })(Clipboard.prototype.writeText)`)
  await press(tab, 'Copy token')
  const { ask } = await connect(byAddress(server, String(await tab.read('copied'))))
  expect(await ask('get_day', { date: '2024-01-08' })).toMatchObject({ blocks: [{ title: 'Buy a calendar' }] })
  await server.remove()
})

test.describe('in German', () => {
  // This replaces the whole stored object, so the guest data has to be spread in again beside the
  // language.
  test.use({ stored: { ...guest, ...longDone, i18nextLng: 'de' } })

  test('the planner starts in German, and goes on in English', async ({ tab }) => {
    await tab.open('/?layout=classic&view=day')
    await see(tab, `document.documentElement.lang === 'de'`)
    await press(tab, 'Einstellungen')
    await choose(tab, 'Sprache', 'English')
    await see(tab, `document.documentElement.lang === 'en'`)
    await seeText(tab, 'Clock format')
  })
})
