/*
 * Pictures the Obsidian integration: its settings, the linked notes and the card of the vault's
 * plugin. Wider screens read a vault folder that the scene fills with files, while the phone talks
 * to native bridges installed in the page. Either way the vault or the bridges are prepared first,
 * then the app opens with stored settings, then the scene moves to its place. Times are reckoned
 * from one fixed moment, so ages look alike in every run.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, installBridges, longDone, openWith, phone } from '../fixture'
import { openTab, press } from '../gestures'
import type { Scene } from '../takePictures'
import { openVaultFolder } from '../vaultFolder'

export const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
]

/**
 * Means anything wider than a phone, so the 768 screen is a desk here too.
 */
const isDesk = (width: number) => width > phone.viewport.width
const isPhone = (page: Page) => page.viewportSize()?.width === phone.viewport.width
const longName = 'Everything about the garden behind the house and what grows there'
/**
 * Given fields come last and can replace the defaults: `config({ vaultName: longName })` stays
 * enabled but changes the name. The app reads the value as JSON under a single key.
 */
const config = (fields = {}) => ({
  'dar-adarave-obsidian-config': JSON.stringify({ enabled: true, vaultName: 'Notes', ...fields }),
})
const task = (id: string, title: string, startTime: string, fields = {}) => ({
  id,
  title,
  date: '2026-03-11',
  startTime,
  duration: 60,
  ...fields,
})
/**
 * The path must match the note that `openPage` writes, or the goal would point to nothing.
 */
const goal = {
  id: 'garden',
  title: 'A garden for everybody',
  status: 'active',
  obsidianNotePath: `Plans/${longName}.md`,
}
const planned = {
  ...longDone,
  'dar-adarave-tasks': JSON.stringify([
    task('water', `Water [[${longName}]] [[Roses]]`, '10:00'),
    task('call', 'Call the plumber', '12:00', { importSource: 'obsidian', obsidianRawTitle: 'Call the plumber' }),
  ]),
  'dar-adarave-goals': JSON.stringify([goal]),
  'dar-adarave-goals-projects-enabled': 'true',
}

/**
 * Writes the daily note and the linked note before the app opens, so its first look at the folder
 * finds them. `prepare` runs after these writes and can add to them or overwrite them; `stored`
 * likewise wins over `planned`.
 */
async function openPage(
  page: Page,
  stored = {},
  prepare?: (vault: Awaited<ReturnType<typeof openVaultFolder>>) => void,
) {
  const vault = await openVaultFolder(page)
  vault.write('2026-03-11.md', '## Tasks\n- [ ] 10:00 Water\n')
  vault.write(
    `Plans/${longName}.md`,
    `# ${longName}\nRoses along the wall, beans behind them.\n\n## Log\n- dug it over\n`,
  )
  prepare?.(vault)
  await openWith(page, { ...planned, ...stored }, '/?layout=classic')
}

async function openSection(page: Page) {
  await press(page, 'Settings')
  const section = page.getByRole('dialog').getByRole('button', { name: 'Obsidian Integration' })
  // A click toggles the section, so it is made only when the section is closed.
  if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
  await section.evaluate(heading => heading.scrollIntoView({ block: 'start' }))
}

/**
 * Relies on the note that `openPage` wrote: the text awaited at the end is its first line under
 * the heading. On phones the tasks are behind the Timeline tab.
 */
async function openNotes(page: Page) {
  if (isPhone(page)) await openTab(page, 'Timeline')
  const card = page.getByRole('group', { name: /^Water/ })
  await card.hover()
  await card.getByRole('button', { name: 'Notes' }).click()
  await expect(page.getByText('Roses along the wall')).toBeVisible()
}

/**
 * Counts back from 08:30 UTC on 11 March: 200 minutes give 05:10 the same day, and 3 * 24 * 60
 * give 08:30 on 8 March.
 */
const minutesAgo = (minutes: number) => new Date(Date.parse('2026-03-11T08:30:00Z') - minutes * 60_000).toISOString()
/**
 * The generation is what a heartbeat is compared by: the scene 'at work' reports the same 'new',
 * 'an older pairing' reports 'old'.
 */
const pairing = { kind: 'pairing-meta', generation: 'new', pairingSalt: 'new', pairedAt: minutesAgo(3 * 24 * 60) }
const copy = { kind: 'copy', ts: minutesAgo(1), generation: 'new', pairedAt: pairing.pairedAt }
/** A sync server that knows the vault's plugin. It is out of reach, so what was last heard of it counts. */
const paired = {
  'tolvane-vault-config': JSON.stringify({
    ...{ enabled: true, vaultUrl: 'http://127.0.0.1:9', vaultToken: 'token', accountId: 'home' },
  }),
  'tolvane-bridge-pairing-meta': JSON.stringify({
    ...{ meta: pairing, fetchedAt: Date.parse(minutesAgo(0)), owner: 'http://127.0.0.1:9 home' },
  }),
}
/**
 * Two devices with copies: 'Study' agrees with the pairing, while the second overrides its
 * generation with 'old' and holds back 3.
 */
const fleet = {
  'tolvane-bridge-copies': JSON.stringify({
    a: { ...copy, name: 'Study' },
    b: { ...copy, name: longName, generation: 'old', held: 3 },
  }),
  'tolvane-bridge-delivery': JSON.stringify({ checkedAt: 0, waiting: 4, leaseLive: true }),
}
/**
 * A beat is one minute old unless the fields say otherwise; 'asleep' passes its own `ts` of 200
 * minutes ago, which wins because it is spread last.
 */
const beat = (fields: object) => JSON.stringify({ ts: minutesAgo(1), deviceId: 'a', stamping: 'armed', ...fields })

/** As if the sync's passphrase had been typed: pairing needs its key. */
const keepRootKey = (page: Page) =>
  page.evaluate(async () => {
    const opening = indexedDB.open('tolvane-db-crypto-db', 1)
    await new Promise(resolve => {
      // Runs only if the database does not exist yet. If the app has made it already, its own
      // store is used.
      opening.onupgradeneeded = () => opening.result.createObjectStore('db-root-keys', { keyPath: 'id' })
      opening.onsuccess = resolve
    })
    const writing = opening.result.transaction('db-root-keys', 'readwrite')
    writing
      .objectStore('db-root-keys')
      .put({ id: 'db-root-key', salt: Array(16).fill(1), rootBytes: Array(32).fill(2) })
    // A write is certain only when its transaction completes, so pairing must not start before
    // this.
    await new Promise(resolve => {
      writing.oncomplete = resolve
    })
    // A connection left open could block the app from upgrading or deleting the database.
    opening.result.close()
  })

/**
 * What sets one picture of the plugin card apart, beyond its heartbeat and stored data. Both parts
 * may be left out.
 */
interface PluginScene {
  /** What the user does with the card. */
  act?(page: Page): Promise<unknown>
  fits?: Scene['fits']
}

/** The vault's plugin as the card on a desk and that on a phone show it. */
const pluginScene = (
  name: string,
  heartbeat: object | null,
  stored: Record<string, string>,
  { act, fits }: PluginScene = {},
): Scene => ({
  name: `plugin: ${name}`,
  fits,
  // Brings the same heartbeat to the app in two ways. On a phone it is put in the page's storage,
  // where the bridge's `getHeartbeat` reads it; on a desk it is a file in the vault. With `null`
  // neither exists, and the bridge then answers `null` as well.
  async open(page) {
    if (isPhone(page)) {
      await installBridges(page, () => ({
        TolvaneNative: {},
        TolvaneObsidian: {
          getVaultConfig: () => '{"configured":true,"folder":"Journal"}',
          listNotes: () => '[]',
          getAllDailyNotes: () => '[]',
          getHeartbeat: () => localStorage.getItem('heartbeat'),
        },
      }))
      const beats: Record<string, string> = heartbeat ? { heartbeat: beat(heartbeat) } : {}
      // `beats` holds a key only when there is a heartbeat, so the absent case leaves nothing in
      // the store to be read.
      await openWith(page, { ...planned, ...config(), ...stored, ...beats }, '/?layout=classic')
      await openTab(page, 'Settings')
      // What somebody has to do about it stands before everything else.
      if (stored['tolvane-bridge-delivery']) await press(page, 'Dismiss')
      await press(page, 'Obsidian Integration')
    } else {
      await openPage(page, { ...config(), ...stored }, vault => {
        if (heartbeat) vault.write('.tolvane/heartbeat', beat(heartbeat))
      })
      await openSection(page)
    }
    const title = page.getByRole('heading', { name: 'Bridge plugin' })
    // The heading alone does not show that the card is filled; the element after it does.
    await expect(title.locator('xpath=following-sibling::*').first()).toBeVisible()
    await act?.(page)
    // Scrolls after `act`, because what the user does may change the height of the card and move
    // it.
    await title.evaluate(heading => heading.scrollIntoView({ block: 'start' }))
    await expectAccessible(page, 'main [data-task-id], [data-date-column]')
  },
})

export const scenes: Scene[] = [
  {
    name: 'not connected',
    fits: isDesk,
    async open(page) {
      await openPage(page)
      await openSection(page)
    },
  },
  {
    name: 'connected',
    fits: isDesk,
    async open(page) {
      await openPage(page, config({ dailyNotesPath: 'Journal/Days', completionLogEnabled: true }))
      await openSection(page)
      await press(page, 'Sync Now')
      await expect(page.getByText('Sync complete')).toBeVisible()
    },
  },
  {
    name: 'out of reach, with names that phones refuse',
    fits: isDesk,
    async open(page) {
      await openPage(page, config({ vaultName: longName, dailyNotesPath: longName }), vault => {
        // Names with a question mark or a colon, which file systems of phones may refuse, one of
        // them also very long.
        for (const name of ['What now?', 'A: B', `${longName}?`]) vault.write(`${name}.md`, 'x')
      })
      await openSection(page)
      await press(page, 'Sync Now')
    },
  },
  {
    name: 'in the shell of a phone',
    // The exact counterpart of `isDesk`, so this scene and the desk ones never share a width.
    fits: width => !isDesk(width),
    async open(page) {
      await installBridges(page, () => ({
        TolvaneNative: {},
        TolvaneObsidian: {
          // The bridge answers with JSON text, not objects, so replacements have to be strings of
          // the same form.
          getVaultConfig: () => '{"configured":true,"folder":"Journal"}',
          listNotes: () => '["A.md"]',
        },
      }))
      await openWith(page, { ...planned, ...config() }, '/?layout=classic')
      await openTab(page, 'Settings')
      await press(page, 'Obsidian Integration')
      await press(page, 'Sync Now')
    },
  },
  pluginScene('not there', null, {}),
  pluginScene('not paired', { paired: false }, {}),
  pluginScene('not paired here', { paired: false }, paired),
  pluginScene('at work', { paired: true, generation: 'new' }, { ...paired, ...fleet }),
  pluginScene('an older pairing', { paired: true, generation: 'old' }, paired),
  pluginScene('asleep', { paired: true, generation: 'new', ts: minutesAgo(200) }, paired),
  pluginScene('never seen here', null, paired),
  pluginScene('without its settings', { paired: true, generation: 'new', stamping: 'no-config' }, paired),
  pluginScene('without references, paired by another account', { paired: true, stamping: 'off' }, {}),
  pluginScene(
    'not to be paired yet',
    { paired: false },
    {},
    {
      fits: isDesk,
      // No sync server is stored in this scene, so the press leads to an alert instead of the code
      // that the next scene shows.
      async act(page) {
        await press(page, 'Start pairing')
        await expect(page.getByRole('alert')).toBeVisible()
      },
    },
  ),
  pluginScene('a code', { paired: false }, paired, {
    fits: isDesk,
    async act(page) {
      // Needs the page to be open already, as the database belongs to the app's origin, and must
      // be done before the press, which looks for the key.
      await keepRootKey(page)
      await press(page, 'Start pairing')
      await expect(page.getByRole('button', { name: 'Copy code' })).toBeVisible()
    },
  }),
  {
    name: 'plugin: out of reach',
    fits: isDesk,
    async open(page) {
      const vault = await openVaultFolder(page)
      // Set before the app opens, so the vault is out of reach from its very first attempt.
      vault.isAway = true
      await openWith(page, { ...planned, ...config({ vaultName: longName }), ...paired }, '/?layout=classic')
      await openSection(page)
      const title = page.getByRole('heading', { name: 'Bridge plugin' })
      await expect(page.getByText(/^This device can't reach the vault/)).toBeVisible()
      await title.evaluate(heading => heading.scrollIntoView({ block: 'center' }))
      await expectAccessible(page, 'main [data-task-id], [data-date-column]')
    },
  },
  {
    name: 'linked notes',
    async open(page) {
      await openPage(page, config())
      await openNotes(page)
    },
  },
  {
    name: 'goals with notes',
    async open(page) {
      await openPage(page, config())
      // Phones have a tab for the goals and are finished here; wider screens open them with a key.
      if (isPhone(page)) {
        await openTab(page, 'Goals')
        return
      }
      // A key pressed before the app is drawn could go unheard, so the panel is awaited first.
      await expect(page.getByRole('tabpanel')).toBeVisible()
      await page.keyboard.press('g')
    },
  },
  {
    name: 'a sync that failed',
    async open(page) {
      await openPage(page, config())
      // Waits for the panel before looking for the button that opens the message.
      await expect(page.getByRole('tabpanel').first()).toBeVisible()
      if (!isPhone(page)) await press(page, 'Obsidian')
    },
    fits: isDesk,
  },
]
