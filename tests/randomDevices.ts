// Started by `npm run test:random`: somebody with three devices, who syncs, imports, restores and goes back at random. With
// the same seed it is the same again.

import { readFile } from 'node:fs/promises'
import type { AddressInfo } from 'node:net'
import type { Page } from '@playwright/test'
import { seededChance } from '../bench/chance'
import { startStandIn } from '../hosted/standIn'
import { startServer } from '../server/server'
import { exportDocument } from '../src/backup/exportBackup'
import { expect, readStored, test } from './fixture'
import { press } from './gestures'
import { openCloudSync } from './openCloudSync'
import { fillForm, openHousehold } from './ownSyncServer'
import { button, newDevice, openPlanner, webdavDevice } from './syncSteps'
import { startWebdavServer } from './webdavServer'

const seed = Number(process.env.RANDOM_SEED)
const minutes = Number(process.env.RANDOM_MINUTES)
/**
 * The seed also picks the way of syncing: 7 % 3 is 1, which is `file`. Without a usable seed the
 * index finds nothing, and it is `server`.
 */
const way = (['server', 'file', 'account'] as const)[seed % 3] ?? 'server'
const account = { email: 'ann@example.org', password: 'a long password' }
/** Where the page with accounts looks for its service. */
const builtInService = 'http://127.0.0.1:4199'

/**
 * The recycle bin is left out on purpose: a word that is only there does not count as living.
 */
const livingKeys = ['tasks', 'unscheduled', 'recurring-tasks', 'daily-notes', 'habits'].map(key => `dar-adarave-${key}`)

/**
 * What the test knows of one browser context with its own storage and clock.
 */
interface Device {
  page: Page
  name: string
  /**
   * The test's own note of whether this device syncs. `join` and `leave` set it, and a restore has
   * it read again from the page.
   */
  isOn: boolean
  /** What may come back here, each as the file that a user has. */
  backups: string[]
  /**
   * Files for the import: those made up here, and those the planner handed out when something was
   * taken back. Any device may import the file of any other.
   */
  imports: string[]
}

/** "any": somebody went back or restored, so that it may stand or not, as long as all devices agree. */
type Fate = 'here' | 'gone' | 'any'

/**
 * Each thing typed carries a made-up word of `zu` and four letters from a to j, so its way can be
 * followed through any text, and a word found twice counts once.
 */
const wordsIn = (text: string) => new Set(text.match(/zu[a-j]{4}/g) ?? [])

test.use({ stored: {} })

test(`devices at random, seed ${seed}`, async ({ browser, now }) => {
  // The four minutes on top leave room for starting, for the round that is still running when the
  // time is up, and for closing.
  test.setTimeout((minutes + 4) * 60_000)
  const chance = seededChance(seed)
  const household = await openHousehold()
  const server = await startWebdavServer()
  const service = await startStandIn()
  // The account is made once here, so that the devices only ever have to sign in.
  await fetch(`${service.address}/auth/v1/signup`, { method: 'POST', body: JSON.stringify({ ...account, data: {} }) })
  // Port 0 lets the system choose a free one, which is read from the server on the next line.
  const pages = await startServer(way === 'account' ? 'dist-account' : 'dist', 0)
  const address = `http://127.0.0.1:${(pages.address() as AddressInfo).port}`
  const fates = new Map<string, Fate>()
  // The diary of the run, printed if it fails.
  const done: string[] = []
  const errors: string[] = []
  const devices: Device[] = []

  function newWord() {
    // The number of words so far is the next number: 12 becomes `0012` and then `zuaabc`. The word
    // must be entered in `fates` at once, or the next call would give it out again. Four digits
    // are as many as `wordsIn` reads.
    const digits = String(fates.size).padStart(4, '0')
    const word = `zu${digits.replace(/\d/g, digit => 'abcdefghij'.charAt(+digit))}`
    fates.set(word, 'here')
    return word
  }
  /** A page may just begin its new day. */
  async function read<T>(page: Page, ask: () => Promise<T>): Promise<T> {
    try {
      return await ask()
    } catch {
      // A page that reloads in the middle of a question makes it fail. It is asked once more when
      // the planner stands again, and a second failure is a real one.
      await expect(page.getByRole('main')).toBeVisible()
      return ask()
    }
  }
  const stored = (page: Page, keys: string[]) =>
    read(page, () => page.evaluate(names => names.map(name => localStorage.getItem(name) ?? '').join(' '), keys))
  const living = async ({ page }: Device) => wordsIn(await stored(page, livingKeys))

  /** The words by which tasks were first named. */
  const firstWords = async ({ page }: Device) =>
    ((await stored(page, livingKeys)).match(/(?<="title":"Plan )\w+/g) ?? []) as string[]

  async function addDevice() {
    const { 'dar-adarave-cloud-sync-config': config = '' } = webdavDevice(server, now)
    // For the way by file the address is already filled in but switched off, so that `join` only
    // has to turn the switch.
    const off = { 'dar-adarave-cloud-sync-config': config.replace('"enabled":true', '"enabled":false') }
    // Later devices start at the present time of the first, not at the beginning, so that their
    // clocks agree.
    const moment = devices[0] ? new Date(await devices[0].page.evaluate(() => Date.now())).toISOString() : now
    const context = await newDevice(browser, {
      address,
      now: moment,
      stored: { 'dar-adarave-ruza-enabled': 'true', ...(way === 'file' && off) },
    })
    await context.route(`${builtInService}/**`, route =>
      route.continue({ url: route.request().url().replace(builtInService, service.address) }),
    )
    const page = await context.newPage()
    const name = 'abc'.charAt(devices.length)
    // Errors that nobody caught, and those on the console, are gathered from all devices and
    // judged by `check` after each step. Messages about a lost connection or a closed planner are
    // let through.
    context.on('weberror', error => errors.push(`${name}: ${error.error().stack}`))
    page.on('console', message => {
      if (
        message.type() === 'error' &&
        !/Failed to load resource|NETWORK_ERROR|timed out|planner was closed/.test(message.text())
      )
        errors.push(`${name}: ${message.text()}`)
    })
    // Whoever has signed out begins anew.
    await page.addLocatorHandler(button(page, 'Skip'), skip => skip.click())
    devices.push({ page, name, isOn: false, backups: [], imports: [] })
    await page.goto('/')
    await expect(page.getByRole('main')).toBeVisible()
  }

  async function openCalm({ page }: Device) {
    if (page.url().includes('classic')) await page.goto('/')
    // The question of an account comes by itself.
    await expect(async () => {
      // Escape clears away whatever dialog has just come up. If another covers the button, the
      // click gives up after two seconds and both are tried again.
      await page.keyboard.press('Escape')
      await button(page, '今日').first().click({ timeout: 2000 })
    }).toPass()
  }
  async function openSettings(device: Device) {
    await openCalm(device)
    await press(device.page, '我的')
  }
  async function openClassic({ page }: Device) {
    if (!page.url().includes('classic')) await openPlanner(page)
  }

  /** A restore may have switched it off. */
  async function isSyncing({ page }: Device) {
    // Each way leaves its trace under another key. The account only notes its owner, so there an
    // empty value means off; the other two also say whether they are enabled.
    const keys = {
      server: 'tolvane-vault-config',
      file: 'dar-adarave-cloud-sync-config',
      account: 'hush-planner-account-owner',
    }
    const text = await stored(page, [keys[way]])
    return text !== '' && !text.includes('"enabled":false')
  }

  const isUploaded = ({ page }: Device) =>
    expect(async () => {
      // Each try moves the page 10 seconds on, so that a waiting upload gets its turn, until
      // nothing unsent is noted any more.
      await page.clock.fastForward(10_000)
      expect(await readStored(page, 'hush-planner-sync-state')).toMatchObject({ dirty: false })
    }).toPass({ timeout: 20_000 })
  async function signIn(device: Device) {
    const { page } = device
    await openSettings(device)
    await press(page, /^登录 \/ 注册/)
    await page.getByLabel('邮箱').fill(account.email)
    await page.getByLabel('密码', { exact: true }).fill(account.password)
    await page.keyboard.press('Enter')
    const merge = button(page, '合并两边的计划')
    const field = page.getByRole('textbox', { name: '快速添加待办' })
    const skip = button(page, '先跳过，空白开始')
    // What follows a sign-in depends on what both sides hold: a question about merging, the
    // planner itself or the welcome. Whichever comes first is awaited, and then the questions are
    // answered.
    await merge.or(field).or(skip).first().waitFor()
    if (await merge.isVisible()) await merge.click()
    if (await skip.isVisible()) await skip.click()
    await isUploaded(device)
    device.isOn = true
  }
  async function signOut(device: Device) {
    const { page } = device
    await openSettings(device)
    // Signs out only when all is uploaded, so that the words of this device are with the service
    // and can be expected there.
    await isUploaded(device)
    await press(page, /^退出账户/)
    const guest = button(page, '先本机体验')
    await guest.click()
    const skip = button(page, '先跳过，空白开始')
    await skip
      .or(page.getByRole('textbox', { name: '快速添加待办' }))
      .first()
      .waitFor()
    if (await skip.isVisible()) await skip.press('Enter')
    device.isOn = false
  }

  async function join(device: Device) {
    const { page } = device
    if (way === 'account') return signIn(device)
    await openClassic(device)
    if (way === 'file') {
      await openCloudSync(page)
      await page.getByRole('switch', { name: 'Sync via WebDAV' }).check()
    } else {
      // The number of steps so far is part of the name, so a device that joins again comes under a
      // new one.
      await fillForm(page, household, household.addDevice(`${device.name}${done.length}`))
      await page.getByRole('switch', { name: 'Enable end-to-end encryption' }).check()
      // There may be one field or several; all get the same passphrase, which every device has to
      // share.
      for (const field of await page.getByLabel(/ passphrase/).all()) await field.fill('lighthouse')
    }
    const settings = page.getByRole('dialog', { name: 'Settings' })
    await button(settings, /^Save/).click()
    await expect(settings).toBeHidden()
    device.isOn = true
    const merge = button(page, /^Merge both/)
    // The question about merging may come a little after saving, or not at all. Three seconds on
    // the page's clock are watched for it.
    for (let second = 0; way === 'file' && second < 3; second++) {
      await page.clock.fastForward(1000)
      await page.waitForTimeout(300)
      if (await merge.isVisible()) await merge.click()
    }
  }
  async function leave(device: Device) {
    const { page } = device
    if (way === 'account') return signOut(device)
    await openClassic(device)
    await openCloudSync(page)
    await page.getByRole('switch', { name: way === 'file' ? 'Sync via WebDAV' : 'Sync via DIDUViviva' }).uncheck()
    await button(page.getByRole('dialog', { name: 'Settings' }), /^Save/).click()
    await expect(page.getByRole('dialog', { name: 'Settings' })).toBeHidden()
    device.isOn = false
  }

  /** Puts another planner in the place of this one: what only that lacks, or has, is no longer due. */
  async function replace(device: Device, step: () => Promise<unknown>) {
    const before = await living(device)
    const { isOn } = device
    await step()
    const after = await living(device)
    // The words that are on one side only: with A and B before, and B and C after, these are A and
    // C.
    const moved = [...new Set([...before, ...after])].filter(word => before.has(word) !== after.has(word))
    // While nobody hears of it, nothing is taken from others; only a title may be the later one.
    const titled = new Set(
      (await Promise.all(devices.map(other => (isOn || other === device ? [] : firstWords(other))))).flat(),
    )
    // When this device is apart, a word that still names a task on another device keeps its fate,
    // since nothing done here can take it away there. When it syncs, `titled` is empty and every
    // moved word becomes open.
    for (const word of moved) if (!titled.has(word)) fates.set(word, 'any')
    if (isOn) {
      // Others may have changed meanwhile what counts as newer here now.
      for (const other of devices) for (const word of await living(other)) if (!after.has(word)) fates.set(word, 'any')
    }
    return { before, after }
  }

  /** One of the tasks on screen; news from elsewhere may take it away meanwhile. */
  async function pickTask(device: Device, name: RegExp) {
    // Presses a random button whose label fits and gives back that label, from which the words of
    // the task are read. With no such button, or one that vanishes before the click, it gives back
    // nothing and the step counts as not done.
    await openCalm(device)
    const labels = await device.page
      .getByRole('main')
      .getByRole('button', { name })
      .evaluateAll(buttons => buttons.map(one => one.getAttribute('aria-label') ?? ''))
    if (labels.length === 0) return
    const label = chance.pick(labels)
    const isPressed = await button(device.page, label)
      .first()
      .click({ timeout: 2000 })
      .then(
        () => true,
        () => false,
      )
    if (!isPressed) return
    const words = wordsIn(label)
    // What is changed after somebody else has deleted it, stays.
    for (const word of words) if (fates.get(word) === 'gone') fates.set(word, 'any')
    // Of two titles that were typed apart, the later copy's counts.
    for (const other of devices) {
      // Say this label has `zuaaaa zuaaab` and another device has the same task as `zuaaaa
      // zuaaac`. Only one title can win, so `zuaaac` is no longer due.
      const titles = (await stored(other.page, livingKeys)).match(/"title":"[^"]*"/g) ?? []
      const title = titles.find(title => [...words].some(word => title.includes(word))) ?? ''
      for (const word of wordsIn(title)) if (!words.has(word)) fates.set(word, 'any')
    }
    return label
  }

  // Each deed does one thing as a user would and returns a text for the diary. An empty text still
  // counts as done; `undefined` says that there was nothing to do it with.
  const deeds: Record<string, (device: Device) => Promise<string | undefined>> = {
    async add(device) {
      const word = newWord()
      await openCalm(device)
      const field = device.page.getByRole('textbox', { name: '快速添加待办' })
      await field.fill(`Plan ${word}`)
      await field.press('Enter')
      await field.blur()
      return word
    },
    async diary(device) {
      const word = newWord()
      await openCalm(device)
      const field = device.page.getByRole('textbox', { name: '今天的随想' })
      // Adds to what is written instead of replacing it, so the earlier words of the day remain
      // due.
      await field.fill(`${await field.inputValue()} ${word}`.trim())
      await field.blur()
      return word
    },
    async edit(device) {
      const label = await pickTask(device, /^编辑：/)
      if (!label) return
      const word = newWord()
      // Either the title or the notes gets the new word, and both are followed in the same way.
      const name = chance.pick(['要做什么', '补充说明'])
      const field = device.page.getByRole('textbox', { name, exact: true })
      await field.fill(`${await field.inputValue()} ${word}`.trim())
      await press(device.page, '保存待办')
      return `${label}, ${name}: ${word}`
    },
    async bin(device) {
      const label = await pickTask(device, /^编辑：/)
      if (!label) return
      const before = await living(device)
      await press(device.page, '放入回收站')
      const after = await living(device)
      // Compares all living words instead of trusting the label, since the notes of the task go
      // with it. Only a deletion on a syncing device is sure to count; one made apart may lose
      // against a later change elsewhere.
      for (const word of before) if (!after.has(word)) fates.set(word, device.isOn ? 'gone' : 'any')
      return label
    },
    // The press in `pickTask` is the whole deed. Ticking, or taking a tick back, leaves the words
    // as they are.
    tick: device => pickTask(device, /^(取消)?完成：/),
    async followUp(device) {
      const { page } = device
      await page.goto('/?layout=classic&view=ruza')
      await button(page, 'Check').click()
      const buttons = await page
        .getByRole('dialog')
        .getByRole('button', { name: /^Add follow-up/ })
        .all()
      // A word is made only when there is a button for it, or it would be due without having been
      // typed anywhere.
      const word = buttons.length > 0 ? newWord() : undefined
      if (word) {
        await chance.pick(buttons).click()
        await page.keyboard.type(`Plan ${word}`)
        await page.keyboard.press('Enter')
        // Waits until the task is stored, because the page is left right after.
        await expect.poll(() => firstWords(device)).toContain(word)
      }
      await page.goto('/')
      return word
    },
    async backUp(device) {
      // Copies everything the page has stored, settings of the sync included, and makes the file
      // from it with the planner's own export.
      const texts: Record<string, string> = await device.page.evaluate('({ ...localStorage })')
      const at = new Date(await device.page.evaluate(() => Date.now()))
      device.backups.push(JSON.stringify(exportDocument({ texts, now: at })))
      return ''
    },
    async restore(device) {
      const files = devices.flatMap(({ backups }) => backups)
      if (files.length === 0) return
      const { page } = device
      const file = chance.pick(files)
      await openClassic(device)
      await replace(device, async () => {
        await press(page, 'Backup & Restore')
        await page
          .getByRole('dialog')
          .locator('input[type=file]')
          .setInputFiles({
            ...{ name: 'mine.json', mimeType: 'application/json', buffer: Buffer.from(file) },
          })
        // The wait for the load begins together with the click, so a quick reload is not missed.
        await Promise.all([page.waitForEvent('load'), button(page, 'Restore').click()])
        await expect(page.getByRole('main')).toBeVisible()
      })
      // The backup may come from another device or another time, when syncing was on or off, so
      // the note is taken anew from the page.
      device.isOn = await isSyncing(device)
      return `of ${[...wordsIn(file)].length} words`
    },
    async import(device) {
      const { page } = device
      const word = newWord()
      // The Swedish form of a date is year, month and day with hyphens, here in the page's own
      // time zone.
      const day = await read(page, () => page.evaluate(() => new Date().toLocaleDateString('sv')))
      const friends = JSON.stringify({
        ...{ format: 'hush-planner-backup', version: 1, kind: 'backup' },
        payload: {
          'dar-adarave-tasks': JSON.stringify([
            {
              id: word,
              title: `Plan ${word}`,
              date: day,
              isAllDay: true,
              duration: 30,
              lastModified: '2026-03-01T08:00:00Z',
            },
          ]),
          'dar-adarave-habits': JSON.stringify([{ id: `h${word}`, name: `Habit ${word}` }]),
        },
      })
      const files = devices.flatMap(({ imports }) => imports)
      // In six of ten cases an older file is taken, if there is one. The word just made is then in
      // no file, so it is set to `any` and not missed later.
      const isOld = files.length > 0 && chance.percent(60)
      const file = isOld ? chance.pick(files) : friends
      if (isOld) fates.set(word, 'any')
      else device.imports.push(friends)
      await openSettings(device)
      await page.locator('input[type=file]').setInputFiles({
        ...{ name: 'theirs.json', mimeType: 'application/json', buffer: Buffer.from(file) },
      })
      const dialog = page.getByRole('dialog', { name: '确认导入' })
      await expect(dialog).toBeVisible()
      const switches = await dialog.getByRole('switch').all()
      const [before, named] = [await living(device), await firstWords(device)]
      const all = chance.percent(60)
      // Either every switch is turned on or all stay as the dialog offers them.
      for (const one of switches) if (all) await one.check()
      await press(page, '合并到我的数据')
      await expect(page.getByText(/^(已导入|文件里的内容|没有导入新内容)/)).toBeVisible()
      const after = await living(device)
      for (const word of before) {
        if (after.has(word)) continue
        // An import may replace a text by a later copy, but the word by which a task was first
        // named has to survive if it was due. Other words that vanish become open.
        expect(named.includes(word) && fates.get(word) === 'here', `"${word}" outlasts an import`).toBe(false)
        // The later copy of a task or a day counts.
        fates.set(word, 'any')
      }
      // An old file may bring back what was deleted or left open, so such a word may now stand or
      // not.
      for (const word of after) if (!before.has(word) && fates.get(word) !== 'here') fates.set(word, 'any')
      return `${isOld ? 'again' : word}, ${switches.length} switches ${all ? 'on' : 'off'}`
    },
    async goBack(device) {
      const { page } = device
      await openSettings(device)
      const row = page.getByRole('button', { name: /^(回到导入之前|恢复撤回的内容|保存导入之前的内容|保存撤回的内容)/ })
      // Without an import or a restored state to return to there is no such row, and the deed is
      // not counted.
      if (!(await row.isVisible())) return
      const name = (await row.innerText()).trim().split('\n')[0] ?? ''
      // These rows only hand out a file and change nothing in the planner, so the file is kept for
      // later imports and the fates stay.
      if (name.startsWith('保存')) {
        const [download] = await Promise.all([page.waitForEvent('download'), row.click()])
        device.imports.push(await readFile(await download.path(), 'utf8'))
        return name
      }
      const once = async () => {
        await row.click()
        const confirm = page.getByRole('dialog').getByRole('button', { name: /^(回到导入之前|恢复撤回的内容)$/ })
        const [download] = await Promise.all([page.waitForEvent('download'), confirm.click()])
        await expect(page.getByText(/^(已回到导入之前。|已恢复撤回的内容。)/)).toBeVisible()
        // What is replaced by going back is handed out as a file, which may be imported again on
        // any device.
        device.imports.push(await readFile(await download.path(), 'utf8'))
      }
      const { before } = await replace(device, once)
      if (chance.percent(40)) {
        await press(page, '我的')
        // The row may meanwhile offer only a file. A second turn is made just where it goes back
        // or restores.
        if (await row.filter({ hasText: /^(回到|恢复)/ }).isVisible()) {
          const { after } = await replace(device, once)
          // Back and forth again must lose nothing: each word that was there before the first turn
          // has to be there after the second.
          for (const word of before) expect(after.has(word), `"${word}" is there after going back twice`).toBe(true)
          return `${name}, and again`
        }
      }
      return name
    },
    async sync(device) {
      if (device.isOn) await leave(device)
      else await join(device)
      return device.isOn ? 'on' : 'off'
    },
    async reload({ page }) {
      await page.reload()
      await expect(page.getByRole('main')).toBeVisible()
      return ''
    },
  }
  // How often a name stands here is its weight: `add` has two of 18 places and comes about once in
  // nine draws.
  const often = [
    'add',
    'add',
    'edit',
    'edit',
    'bin',
    'tick',
    'tick',
    'followUp',
    'followUp',
    'diary',
    'backUp',
    'restore',
    'import',
    'import',
    'goBack',
    'goBack',
    'sync',
    'reload',
  ]

  async function pass(ms: number) {
    // All clocks are moved by the same amount, so that what is later on one device is also later
    // for the others.
    await Promise.all(devices.map(({ page }) => page.clock.fastForward(ms)))
  }
  /** All lie down, and get up with a new day. */
  async function sleep() {
    done.push('midnight')
    const { page: first } = devices[0] as Device
    // Hour 24 of today is the midnight ahead, so this is the time left of the day on the first
    // device.
    const msLeft = await read(first, () => first.evaluate(() => new Date().setHours(24, 0, 0, 0) - Date.now()))
    // Stops a second before midnight. The minute after it is run through rather than skipped, so
    // that the timers of the new day fire in their order. Then seven hours pass as if the devices
    // had slept.
    await pass(Math.max(0, msLeft - 1000))
    await Promise.all(devices.map(({ page }) => page.clock.runFor(60_000)))
    await first.waitForTimeout(1000)
    for (const { page } of devices) await expect(page.getByRole('main')).toBeVisible()
    await pass(7 * 3_600_000)
    await first.waitForTimeout(1000)
  }

  const stateOf = ({ page }: Device) =>
    page.evaluate(() => {
      const read = (key: string) => JSON.parse(localStorage.getItem(`dar-adarave-${key}`) ?? '[]')
      // Each entry becomes one line of the fields that must agree, and the lines are sorted, so
      // devices may hold them in a different order. The recycle bin has to agree as well.
      const lists = ['tasks', 'unscheduled', 'recurring-tasks', 'recycle-bin'].map(key =>
        read(key)
          .filter(({ id }: { id: string }) => id !== 'long-done')
          .map(({ id, title, completed, notes, date }: Record<string, unknown>) =>
            [key, id, title, Boolean(completed), notes ?? '', date ?? ''].join('|'),
          )
          .sort(),
      )
      const notes = Object.entries(read('daily-notes')).map(
        ([day, note]) => `${day} ${(note as { text?: string }).text ?? ''}`,
      )
      const habits = read('habits').map(({ id }: { id: string }) => id)
      // A date and a space make 11 characters, so a day with an empty note drops out and equals a
      // day without one.
      return [...lists, notes.filter(note => note.length > 11).sort(), habits.sort()]
    })

  /** Where two have changed the same, the account asks. */
  async function answerConflict(device: Device) {
    const { page } = device
    // The notice of a conflict is looked for in the calm layout only, which is why `meet` opens
    // that first.
    if (way !== 'account' || page.url().includes('classic')) return
    if (!(await page.getByRole('banner').getByText('有同步冲突').isVisible())) return
    done.push(`${device.name} merges`)
    await openSettings(device)
    await press(page, /^账户与同步/)
    await press(page, '合并两边的计划')
    await expect(page.getByRole('banner').getByText('有同步冲突')).toBeHidden()
    await page.keyboard.press('Escape')
  }

  async function meet() {
    const on = devices.filter(({ isOn }) => isOn)
    // With fewer than two devices there is nothing to compare.
    if (on.length < 2) return
    done.push(`${on.map(({ name }) => name).join('')} meet`)
    if (way === 'account') for (const device of on) await openCalm(device)
    await expect(async () => {
      // Each try lets a minute pass, answers conflicts and wakes every page as a return to its
      // window would. An answer on one device can be news for another, so it may take several
      // tries until all states are equal.
      await pass(60_000)
      for (const device of on) await answerConflict(device)
      const states = []
      for (const device of on) {
        await device.page.evaluate(() => dispatchEvent(new Event('focus')))
        await device.page.waitForTimeout(150)
        states.push(await stateOf(device))
      }
      for (const state of states.slice(1)) expect(state, 'all devices agree').toEqual(states[0])
    }).toPass({ timeout: 40_000 })
    // One more minute after they agree, to see that nothing deleted comes back late.
    await pass(60_000)
    for (const device of on) {
      const words = await living(device)
      for (const [word, fate] of fates) {
        if (fate === 'gone') expect(words.has(word), `"${word}" stays deleted on ${device.name}`).toBe(false)
      }
    }
    const [first] = on as [Device]
    const words = await living(first)
    // A word that is due may also lie in the recycle bin: it has not been lost.
    const kept = wordsIn(await stored(first.page, [...livingKeys, 'dar-adarave-recycle-bin']))
    // Words that still live on a device apart are not demanded from those that met, since that
    // device may be the only one to have them.
    const apart = new Set<string>()
    for (const { isOn, page } of devices)
      if (!isOn) for (const word of wordsIn(await stored(page, livingKeys))) apart.add(word)
    for (const [word, fate] of fates) {
      if (fate === 'here' && !apart.has(word)) expect(kept.has(word), `"${word}" is still there`).toBe(true)
      // Who is apart may bring what they have taken back.
      if (fate !== 'gone' && on.length === devices.length) fates.set(word, words.has(word) ? 'here' : 'gone')
    }
  }

  async function check({ page, name }: Device) {
    expect(errors, 'errors on the console').toEqual([])
    await expect(page.getByText('Something went wrong')).toHaveCount(0)
    // A positive number means that something sticks out to the right and the page could be
    // scrolled sideways.
    const over = await read(page, () => page.evaluate(() => document.documentElement.scrollWidth - innerWidth))
    expect(over, `what is wider than the window of ${name}`).toBeLessThanOrEqual(0)
  }

  try {
    for (let count = 0; count < 3; count++) await addDevice()
    // The time is looked at only between rounds, so a round that has begun is finished, with its
    // meeting.
    for (const end = Date.now() + minutes * 60_000; Date.now() < end; ) {
      // Whoever is alone may restore and go back as they like: that takes nothing from others, who do neither meanwhile.
      const loner = chance.percent(60) ? chance.pick(devices) : undefined
      // Has to leave before the round begins, so that what is taken back there does not reach the
      // others.
      if (loner?.isOn) await leave(loner)
      for (let step = 0; step < 12; step++) {
        const name = chance.pick(often)
        if (loner && name === 'sync') continue
        // With a loner in the round, restoring and going back fall to that device alone, and
        // nobody switches the sync on or off. Everything else may happen anywhere.
        const device = loner && ['restore', 'goBack'].includes(name) ? loner : chance.pick(devices)
        const result = await deeds[name]?.(device)
        if (result === undefined) continue
        done.push(`${device.name}${device.isOn ? '+' : '-'} ${name}: ${result}`)
        // Real time for the page to finish and save what the deed set off, before it is checked
        // and the clocks move on.
        await device.page.waitForTimeout(550)
        await check(device)
        await pass(chance.pick([1000, 10_000, 60_000, 3_600_000]))
      }
      if (loner && chance.percent(50)) done.push(`${loner.name} goes back: ${await deeds.goBack?.(loner)}`)
      // After a round with a loner everybody who is apart joins; otherwise each does so in seven
      // of ten cases, so some changes stay apart for longer.
      for (const device of devices)
        if (!device.isOn && (loner || chance.percent(70))) {
          await join(device)
          done.push(`${device.name} joins`)
        }
      await meet()
      if (chance.percent(40)) await sleep()
    }
  } catch (error) {
    // The seed and the last 60 steps tell how it came to the failure, and the seed repeats the
    // same choices.
    console.log(`Seed ${seed}, the last of ${done.length} steps:\n${done.slice(-60).join('\n')}`)
    throw error
  } finally {
    for (const { page } of devices) await page.context().close()
    await household.remove()
    await service.close()
    pages.close()
    server.stop()
  }
  console.log(`${done.length} steps on three devices, ${fates.size} words.`)
})
