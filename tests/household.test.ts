/*
 * Runs a household of several people across devices and checks who sees what. People are kept in
 * the local store and travel in a roster file of their own, by WebDAV or through a shared folder;
 * the first tests follow that file on its way. Those in the middle seed one device with things
 * assigned to a single person and look for traces of them in lists, forms, settings and links. The
 * last group restores a backup with two diaries on a device that does not know its user, and
 * follows them until they are shown, taken back or shared with a server.
 */
import type { Browser, Page } from '@playwright/test'
import { exportDocument } from '../src/backup/exportBackup'
import { expect, expectAccessible, guest, longDone, openWith, readStored, test } from './fixture'
import { press } from './gestures'
import { openCloudSync } from './openCloudSync'
import { choosePassphrase, fillForm, type Household, openHousehold } from './ownSyncServer'
import { rosterFile, type Shell, sharedFolder } from './sharedFolder'
import { button, card, newDevice, openPlanner, plan, titleField, webdavDevice } from './syncSteps'
import { openTodoist } from './todoistSteps'
import { startWebdavServer } from './webdavServer'

/**
 * Minutes may be negative: with -60, a now of 08:00 becomes 07:00 of the same day.
 */
const stampOf = (now: string, minutes: number) => new Date(Date.parse(now) + minutes * 60_000).toISOString()
/**
 * The name serves as the id too, so a test that needs certain ids picks its names accordingly.
 */
const fileOf = (now: string, ...names: string[]) =>
  JSON.stringify({ version: 1, users: names.map(name => ({ id: name, name, updatedAt: stampOf(now, 0) })) })

/** A household in which Ann has planned alone so far. */
const annsHousehold = (now: string) => ({
  'tolvane-multi-user-enabled': 'true',
  'tolvane-users': JSON.stringify([{ id: '1', syncId: 'ann', name: 'Ann', updatedAt: stampOf(now, -60) }]),
})

async function openPeople(page: Page) {
  await press(page, 'Settings')
  const section = button(page.getByRole('dialog'), 'Multi-User')
  await section.waitFor()
  // A press on a section that is already open would close it.
  if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
}
const person = (page: Page, name: string) =>
  page.getByRole('list', { name: 'People' }).getByRole('listitem').filter({ hasText: name })
/**
 * Sorted, so that the order in which people were merged does not matter to a comparison.
 */
const namesOf = async (page: Page) =>
  ((await readStored(page, 'tolvane-users')) as { name: string }[]).map(({ name }) => name).sort()

test('two people share a planner, and each sees what is theirs and what is everybody’s', async ({
  browser,
  address,
  now,
}) => {
  test.slow()
  const server = await startWebdavServer()
  const openDevice = async () => {
    // Each device has a context, and so a storage, of its own. The server is what the two have in
    // common.
    const context = await newDevice(browser, { address, now, stored: webdavDevice(server, now) })
    const page = await context.newPage()
    await openPlanner(page)
    return page
  }
  const [anns, bos] = [await openDevice(), await openDevice()]
  const exchange = async () => {
    // Ann's page comes twice: her changes go out, Bo's page takes them and sends its own, and then
    // hers can fetch those. Each turn moves that page's clock by a minute.
    for (const page of [anns, bos, anns]) await page.clock.runFor(60_000)
  }

  await openPeople(anns)
  await anns.getByRole('switch', { name: 'Multi-user mode' }).press('Space')
  // The names are typed with blanks around them. The focus must return to the button each time, as
  // the next Enter relies on it.
  for (const name of ['Ann', 'Bo']) {
    await button(anns, '+ Add person').press('Enter')
    await anns.keyboard.type(` ${name} `)
    await anns.keyboard.press('Enter')
    await expect(button(anns, '+ Add person')).toBeFocused()
  }
  await anns.keyboard.press('Enter')
  await anns.keyboard.type('Nobody')
  await anns.keyboard.press('Escape')
  // Being in the list is not enough: the device has to be told which person uses it before
  // anything can be hidden from her.
  await button(person(anns, 'Ann'), 'Me: Ann').press('Enter')
  await expectAccessible(anns, 'main [data-task-id], [data-date-column]')
  await anns.keyboard.press('Escape')

  await anns.keyboard.press('n')
  await titleField(anns).fill('Wash the car')
  await button(anns.getByRole('group', { name: /^Assign to/ }), 'Bo').press('Enter')
  await titleField(anns).press('Enter')
  await expect(anns.getByText('It shows only to those it is assigned to.')).toBeVisible()
  await plan(anns, 'Dinner')
  await expect(card(anns, 'Dinner')).toBeVisible()
  // Ann made the task but it is assigned to Bo alone. "Dinner" is awaited first, so the list is
  // known to be drawn when the absence is checked.
  await expect(card(anns, 'Wash the car')).toBeHidden()

  await openPeople(bos)
  // The number of rounds until Bo's device knows the people is left open. The short timeout of the
  // press ends a vain attempt early, so that another exchange can follow.
  await expect(async () => {
    await exchange()
    await button(person(bos, 'Bo'), 'Me: Bo').click({ timeout: 1000 })
  }).toPass()
  await bos.keyboard.press('Escape')
  // Bo sees the task that is assigned to him and also the one that is assigned to nobody.
  for (const title of ['Dinner', 'Wash the car']) await expect(card(bos, title)).toBeVisible()
  await plan(bos, 'Water the plants')
  await expect(async () => {
    await exchange()
    await expect(card(anns, 'Water the plants')).toBeVisible({ timeout: 1000 })
  }).toPass()

  // What was only for somebody who has left is for everybody, until that is undone.
  await openPeople(anns)
  await button(person(anns, 'Bo'), 'Delete: Bo').click()
  await button(anns, 'Remove').click()
  await expect(person(anns, 'Bo')).toBeHidden()
  await anns.keyboard.press('Escape')
  await expect(card(anns, 'Wash the car')).toBeVisible()
  await anns.keyboard.press('Control+z')
  await expect(card(anns, 'Wash the car')).toBeHidden()
  // The pages close before the server stops, so no later sync of theirs meets a server that is
  // gone.
  for (const page of [anns, bos]) await page.context().close()
  server.stop()
})

/** Opens Ann's planner where this file lies, which another app has written. */
async function openBeside(browser: Browser, address: string, now: string, way: 'WebDAV' | Shell) {
  const stored = annsHousehold(now)
  if (way === 'WebDAV') {
    const server = await startWebdavServer()
    const context = await newDevice(browser, { address, now, stored: { ...stored, ...webdavDevice(server, now) } })
    const path = `/${rosterFile}`
    // The file lies there before the page opens, so the first sync has to merge Cleo with the Ann
    // of the device.
    server.files.set(path, { text: fileOf(now, 'Cleo'), version: 1, writtenAt: 0 })
    return { context, end: server.stop, text: () => server.files.get(path)?.text }
  }
  const folder = sharedFolder()
  const context = await newDevice(browser, { address, now, stored })
  const files = way === 'android' ? folder.files.folder : folder.files.icloud
  files.set(rosterFile, fileOf(now, 'Cleo'))
  await folder.join(context, way, way === 'android')
  // A folder needs no stopping, but an empty end lets the caller treat every way alike.
  return { context, end: () => {}, text: () => files.get(rosterFile) }
}

for (const way of ['WebDAV', 'ios', 'mac', 'android'] as const) {
  test(`people travel in a file of their own: ${way}`, async ({ browser, address, now }) => {
    const { context, end, text } = await openBeside(browser, address, now, way)
    const page = await context.newPage()
    await openPlanner(page)
    // Both directions are awaited together: Cleo has come from the file to the device, and Ann has
    // gone from the device into the file.
    await expect(async () => {
      await page.clock.runFor(60_000)
      expect(await namesOf(page)).toEqual(['Ann', 'Cleo'])
      expect(text()).toContain('Ann')
    }).toPass()
    // A device that wrote just its own people would have put Ann in the place of Cleo.
    expect(text()).toContain('Cleo')

    await openPeople(page)
    await press(page, '+ Add person')
    await page.keyboard.type('Bo')
    await page.keyboard.press('Enter')
    // The clock is not moved here, so a new person must reach the file without the minute that the
    // first exchange was given.
    await expect.poll(text).toContain('Bo')
    await press(page, 'Sync Now')
    await expect(button(page, 'Synced!')).toBeVisible()
    await context.close()
    end()
  })
}

test('a sync of the people that reaches no file is told as failed', async ({ browser, address, now }) => {
  const server = await startWebdavServer()
  // Each request is answered with status 500, so the button has to tell of a failure although the
  // server can be reached.
  server.faultOf = () => ({ status: 500 })
  const stored = { ...annsHousehold(now), ...webdavDevice(server, now) }
  const context = await newDevice(browser, { address, now, stored })
  const page = await context.newPage()
  await openPlanner(page)
  await openPeople(page)
  await press(page, 'Sync Now')
  await expect(button(page, 'Failed')).toBeVisible()
  await context.close()
  server.stop()
})

test('a copy that two devices have made of the people’s file is merged and gone', async ({ browser, address, now }) => {
  const folder = sharedFolder()
  // The number goes before the ending, so people.json would become people (1).json.
  const copy = rosterFile.replace('.json', ' (1).json')
  folder.files.folder.set(rosterFile, fileOf(now, 'Ann')).set(copy, fileOf(now, 'Dmitri'))
  const context = await newDevice(browser, { address, now, stored: annsHousehold(now) })
  await folder.join(context, 'android')
  const page = await context.newPage()
  await openPlanner(page)
  await expect(async () => {
    await page.clock.runFor(60_000)
    expect(folder.files.folder.has(copy)).toBe(false)
  }).toPass()
  // It is read after the copy has gone: its person must have been taken over before the file was
  // removed.
  expect(await namesOf(page)).toContain('Dmitri')
  await context.close()
})

test('on an iPhone the people’s file is chosen, made and forgotten by itself', async ({ browser, address, now }) => {
  const folder = sharedFolder()
  const context = await newDevice(browser, { address, now, stored: annsHousehold(now) })
  await folder.join(context, 'ios')
  const page = await context.newPage()
  await openPlanner(page)
  await openCloudSync(page)
  // The file is made in the first round and chosen in the second, when it already lies in the
  // folder. Forgetting it brings back the state with which the next round begins.
  for (const choose of ['Create roster…', 'Choose roster…']) {
    await expect(page.getByText('Household roster: not chosen on this device.')).toBeVisible()
    await press(page, choose)
    await expect(page.getByText('Household roster: zelvo-users.json')).toBeVisible()
    await expect(async () => {
      await page.clock.runFor(60_000)
      expect(folder.files.folder.get(rosterFile)).toContain('Ann')
    }).toPass()
    await press(page, 'Forget roster')
  }
  await context.close()
})

/** What Ann sees of a day on which much is for Bo alone. */
const besideBos = (now: string) => {
  // Whatever belongs to Bo alone has "for Bo" in its title, so one search finds a leak wherever it
  // shows. The other things belong to everybody but hang on his: "New shoes" on his goal, and the
  // call to the mother on his project. They must show without naming it.
  const [date, times] = [now.slice(0, 10), { startTime: '09:00', duration: 60 }]
  const bos = { assignedUserSyncIds: ['bo'] }
  const todoist = { accountId: '7001', id: 'paint', conflicts: { title: 'Colours' } }
  return {
    ...annsHousehold(now),
    'tolvane-multi-user-config': '{"meUserSyncId":"ann"}',
    'dar-adarave-ruza-enabled': 'true',
    'dar-adarave-dial-complications': '["project:present",null,null,null]',
    'dar-adarave-tasks': JSON.stringify([
      { id: '1', title: 'Paint for Bo', date, ...times, ...bos, todoist },
      { id: '2', title: 'Call Ann’s mother', date, startTime: '12:00', duration: 60, projectId: 'present' },
    ]),
    'dar-adarave-unscheduled': JSON.stringify([
      { id: '3', title: 'Parcel for Bo', deadline: date, ...bos },
      { id: '4', title: 'Find a box', projectId: 'present', completed: true, archived: true },
    ]),
    'dar-adarave-goals-projects-enabled': 'true',
    'dar-adarave-goals': JSON.stringify([
      { id: 'run', title: 'Marathon for Bo', targetDate: date, ...bos },
      { id: 'over', title: 'Race for Bo', status: 'archived', ...bos },
    ]),
    'dar-adarave-projects': JSON.stringify([
      { id: 'present', title: 'Present for Bo', ...bos },
      { id: 'shoes', title: 'New shoes', goalId: 'run' },
      { id: 'bib', title: 'Old bib', goalId: 'over' },
    ]),
  }
}
/**
 * Labels and tooltips are searched besides the text, since the name of a group of options stands
 * in an attribute. An empty page would pass as well, so callers first wait for something that must
 * be visible.
 */
async function expectNothingOfBos(page: Page) {
  await expect(page.getByText('for Bo').or(page.locator('[label*="for Bo"], [title*="for Bo"]'))).toHaveCount(0)
}

// The two layouts differ in what they offer: the first includes "Old bib", whose goal is archived,
// while the classic one leaves it out and can make a new project.
for (const [layout, newTask, project, choices] of [
  ['/', '设置日期、优先级和月度计划', '属于哪个月度计划', ['独立待办', 'New shoes', 'Old bib']],
  ['/?layout=classic', 'New scheduled task', 'Project', ['No project', 'New project…', 'New shoes']],
] as const) {
  test(`what is for somebody else alone shows nowhere: ${layout}`, async ({ page, now }) => {
    await openWith(page, besideBos(now), layout)
    await expect(page.getByText('Call Ann’s mother').first()).toBeVisible()
    await expectNothingOfBos(page)
    await press(page, newTask)
    // A list of texts is compared in number and order too, so an additional option fails even if
    // its name is harmless.
    await expect(page.getByLabel(project, { exact: true }).getByRole('option')).toHaveText([...choices])
    await expectNothingOfBos(page)
  })
}

test('no list and no setting of the classic layout tells of what is for somebody else alone', async ({ page, now }) => {
  await openWith(page, besideBos(now), '/?layout=classic&view=sched')
  await expect(button(page, 'New shoes')).toBeVisible()
  await page.keyboard.press('.')
  // The number counts "Find a box" and not the archived goal of Bo, because a count can betray
  // something hidden as well.
  await press(page, 'Archived (1)')
  await expect(page.getByText('Find a box')).toBeVisible()
  await expectNothingOfBos(page)

  await page.keyboard.press('6')
  await press(page, 'Add Do')
  // The search is for a word from the visible task, which belongs to Bo's project; the option must
  // come without that project's name.
  await page.keyboard.type('mother')
  await expect(page.getByRole('option', { name: 'Call Ann’s mother' })).toBeVisible()
  await expectNothingOfBos(page)
  await page.keyboard.press('Escape')
  await page.keyboard.press('Escape')

  await openTodoist(page)
  await expectNothingOfBos(page)
  await page.keyboard.press('Escape')
  await page.keyboard.press('o')
  // The stored dial has Bo's project in its first place, so these settings would be where its
  // title shows.
  await press(page, 'Layers (L)')
  await expect(page.getByLabel('Top left')).toBeVisible()
  await expectNothingOfBos(page)
})

for (const [me, isTold] of [
  ['ann', false],
  ['bo', true],
] as const) {
  test(`a link to what is for Bo alone opens for him: ${me}`, async ({ page, now }) => {
    const date = now.slice(0, 10)
    const bos = { assignedUserSyncIds: ['bo'], startTime: '12:00', duration: 30, notes: 'Silver' }
    // The link's text is the id itself, so the test can find each link by the id it leads to.
    const link = (id: string) => `[${id}](tolvane://task?id=${id})`
    // The second id means one day of the series "save". No task is stored under it; it has to be
    // worked out from the series, and the same privacy must hold there.
    const ids = ['ring', `recurring-save-${date}`]
    await openWith(
      page,
      {
        ...annsHousehold(now),
        'tolvane-users': JSON.stringify(JSON.parse(fileOf(now, 'ann', 'bo')).users),
        'tolvane-multi-user-config': `{"meUserSyncId":"${me}"}`,
        'dar-adarave-daily-notes': JSON.stringify({ [date]: { text: ids.map(link).join(' ') } }),
        'dar-adarave-tasks': JSON.stringify([{ id: 'ring', title: 'Ring', date, ...bos }]),
        'dar-adarave-recurring-tasks': JSON.stringify([
          { id: 'save', title: 'Save', recurrence: { type: 'daily', startDate: date }, ...bos },
        ]),
      },
      '/?layout=classic',
    )
    await press(page, 'Daily Note')
    for (const id of ids) {
      await page.getByRole('link', { name: id, exact: true }).click()
      const peek = page.getByRole('dialog', { name: 'Earlier task' })
      // Ann is told the same as for a task that no longer exists, so the answer does not reveal
      // that there is one.
      await expect(peek).toContainText(isTold ? 'Silver' : 'This task is no longer in Tolvane.')
      // Number turns the flag into the expected count: 1 for Bo, 0 for Ann.
      await expect(peek.getByText('Silver')).toHaveCount(Number(isTold))
      await page.keyboard.press('Escape')
    }
  })
}

test('what follows a day of a private series is as private', async ({ page, now }) => {
  const anns = { assignedUserSyncIds: ['ann'] }
  const recurrence = { type: 'daily', startDate: now.slice(0, 10) }
  await openWith(
    page,
    {
      ...annsHousehold(now),
      'tolvane-multi-user-config': '{"meUserSyncId":"ann"}',
      'dar-adarave-recurring-tasks': JSON.stringify([
        { id: 'save', title: 'Save for the ring', startTime: '12:00', duration: 60, recurrence, ...anns },
      ]),
    },
    '/?layout=classic&view=day',
  )
  await button(card(page, 'Save for the ring').first(), 'Mark complete').click()
  await press(page, 'Schedule follow-up task')
  // The proposed title is accepted as it stands. The check asks merely that it contains the name
  // of the series, and that the assignment came along.
  await titleField(page).press('Enter')
  await expect
    .poll(() => readStored(page, 'dar-adarave-unscheduled'))
    .toMatchObject([{ title: expect.stringContaining('Save for the ring'), ...anns }])
})

test('in the calm layout, what comes to a private goal is as private', async ({ page, now }) => {
  // Id and title are the same, so the choice of "Write" below fits the option by its value as well
  // as by its label.
  const goal = (title: string, owner: string) => ({ id: title, title, assignedUserSyncIds: [owner] })
  await openWith(page, {
    ...annsHousehold(now),
    'tolvane-multi-user-config': '{"meUserSyncId":"ann"}',
    'dar-adarave-goals': JSON.stringify([goal('Write', 'ann'), goal('Paint', 'bo')]),
  })
  await press(page, '本月')
  await press(page, '添加计划')
  // Bo's goal "Paint" is missing from the choices, as Ann could otherwise hang a plan on something
  // she must not know of.
  await expect(page.getByLabel('对应年度目标').getByRole('option')).toHaveText(['独立计划', 'Write'])
  await page.getByLabel('对应年度目标').selectOption('Write')
  await page.getByLabel('名称').fill('Chapter one')
  await press(page, '保存计划')
  await press(page, /Chapter one/)
  await press(page, '添加一个行动')
  await page.getByLabel('要做什么').fill('Outline')
  await press(page, '保存待办')
  // Nobody is chosen in either form: the plan takes its people from the goal, and the action takes
  // them from the plan.
  const anns = { assignedUserSyncIds: ['ann'] }
  await expect.poll(() => readStored(page, 'dar-adarave-projects')).toMatchObject([{ title: 'Chapter one', ...anns }])
  await expect.poll(() => readStored(page, 'dar-adarave-tasks')).toMatchObject([{ title: 'Outline', ...anns }])
})

test('in the calm layout, what was typed for a private plan waits there alone', async ({ page, now }) => {
  await openWith(page, {
    ...annsHousehold(now),
    'tolvane-multi-user-config': '{"meUserSyncId":"ann"}',
    'dar-adarave-projects': JSON.stringify([
      { id: 'party', title: 'Party for Bo', createdAt: now, assignedUserSyncIds: ['ann'] },
    ]),
  })
  const title = page.getByLabel('要做什么')
  // The same form opens from a plan and from the day. What was typed is kept by where the form was
  // opened, and the two must not mix.
  const openPlan = async () => {
    await press(page, '本月')
    await press(page, /Party for Bo/)
    await press(page, '添加一个行动')
  }
  await openPlan()
  await title.fill('Ask his friends')
  await page.goBack()
  await press(page, '今日')
  await press(page, '设置日期、优先级和月度计划')
  // Were there one draft for all places, the words meant for the private plan would stand here, in
  // a form that belongs to no plan.
  await expect(title).toHaveValue('')
  await page.goBack()
  await openPlan()
  await expect(title).toHaveValue('Ask his friends')
})

test('what was typed for a project of a private goal waits there alone', async ({ page, now }) => {
  await openWith(
    page,
    {
      ...longDone,
      ...annsHousehold(now),
      'tolvane-multi-user-config': '{"meUserSyncId":"ann"}',
      'dar-adarave-goals-projects-enabled': 'true',
      'dar-adarave-goals': JSON.stringify([{ id: 'a', title: 'Party for Bo', assignedUserSyncIds: ['ann'] }]),
    },
    '/?layout=classic',
  )
  await press(page, /^Goals & Projects/)
  const title = page.getByRole('dialog').getByLabel(/^Title/)
  await press(page, /^Add$/)
  await title.fill('Ask his friends')
  await page.keyboard.press('Escape')
  await page.getByRole('tab', { name: /^Projects/ }).click()
  // On the tab of projects the key opens a form without a goal. It must be empty, while the words
  // wait with the goal they were typed for.
  await page.keyboard.press('n')
  await expect(title).toHaveValue('')
  await page.keyboard.press('Escape')
  await page.getByRole('tab', { name: /^Goals/ }).click()
  await press(page, /^Add$/)
  await expect(title).toHaveValue('Ask his friends')
})

test('a device whose user another one has removed hides nothing', async ({ page, now }) => {
  // The removed person stays in the list with a mark. The device still names Bo as its user, and
  // without him it must show everything, even what is assigned to Ann alone.
  const users = [
    { id: '1', syncId: 'ann', name: 'Ann' },
    { id: '2', syncId: 'bo', name: 'Bo', deleted: true },
  ]
  const task = { id: '1', title: 'Call', date: now.slice(0, 10), startTime: '12:00', assignedUserSyncIds: ['ann'] }
  await openWith(page, {
    ...annsHousehold(now),
    'tolvane-users': JSON.stringify(users),
    'tolvane-multi-user-config': '{"meUserSyncId":"bo"}',
    'dar-adarave-tasks': JSON.stringify([task]),
  })
  await expect(page.getByText('Call').first()).toBeVisible()
})

test.describe('a household that has nothing left but its backup', () => {
  const at = '2026-03-10T08:00:00.000Z'
  const users = ['Ann', 'Bo'].map(name => ({ id: `id-${name}`, syncId: name.toLowerCase(), name, updatedAt: at }))
  // A diary's key joins the day and the person's syncId, and each text tells of the other person,
  // so showing the wrong one would be noticed.
  const notes = {
    '2026-03-11:ann': { text: 'A gift for Bo', lastModified: at },
    '2026-03-11:bo': { text: 'Ann is 40', lastModified: at },
  }
  // The backup names the people but not which of them uses the device, and that is why the
  // question comes up after a restore.
  const texts = {
    ...longDone,
    'tolvane-multi-user-enabled': 'true',
    'tolvane-users': JSON.stringify(users),
    'dar-adarave-daily-notes': JSON.stringify(notes),
  }
  const question = (page: Page) => page.getByText('Who uses this device?')
  const note = (page: Page) => page.getByRole('dialog', { name: /^Daily Note/ })
  const answer = (page: Page, name: string) => button(page.getByRole('status'), name).click()

  async function restore(page: Page, now: string) {
    const file = JSON.stringify(exportDocument({ texts, now: new Date(now) }))
    await press(page, 'Backup & Restore')
    const chosen = page.getByRole('dialog').locator('input[type=file]')
    await chosen.setInputFiles({ name: 'ours.json', mimeType: 'application/json', buffer: Buffer.from(file) })
    // A restore loads the page again. The wait for that starts together with the press, because a
    // load that came first would be missed.
    await Promise.all([page.waitForEvent('load'), button(page, 'Restore').click()])
  }

  // Taking back is offered in the calm layout, so this leaves the planner; a caller that needs it
  // afterwards has to open it again.
  async function takeBack(page: Page) {
    await page.goto('/')
    await press(page, '我的')
    await press(page, /^回到导入之前/)
    await button(page.getByRole('dialog'), '回到导入之前').click()
    await expect(page.getByText('已回到导入之前。')).toBeVisible()
  }

  // The server adds the device under its name first, and the form is filled with what that
  // returns. The devices share one passphrase.
  async function join(page: Page, server: Household, name: string) {
    await fillForm(page, server, server.addDevice(name))
    await choosePassphrase(page, 'lighthouse')
    await button(page, /^Save/).click()
  }

  test.use({ stored: { ...guest, ...longDone } })

  test('finds each diary again, once somebody has said whose the device is', async ({ page, now }) => {
    await openPlanner(page)
    await restore(page, now)
    await expect(question(page)).toBeVisible()
    // Closing the question only puts it off: it is there again after the reload, until somebody is
    // named.
    await answer(page, 'Close')
    await expect(question(page)).toBeHidden()
    await page.reload()
    await answer(page, 'Bo')
    await press(page, /^Daily Note/)
    await expect(note(page)).toContainText('Ann is 40')
    await expect(note(page)).not.toContainText('gift')
    await page.keyboard.press('Escape')
    // The second restore finds a device that knows its user. The button is awaited so that the
    // missing question is checked on a page that is drawn.
    await restore(page, now)
    await expect(button(page, /^Daily Note/).first()).toBeVisible()
    await expect(question(page)).toBeHidden()
  })

  test('leaves nothing of its diaries, and no question, where it came by mistake', async ({ page, now }) => {
    await page.setViewportSize({ width: 1500, height: 950 })
    await openPlanner(page)
    await restore(page, now)
    await answer(page, 'Close')

    // Nor does a server that the device has only tried make other people of them.
    const server = await openHousehold()
    // Broken-off batches let the attempt to join begin but not succeed, which the alert confirms
    // before the server is removed.
    await page.route('**/batch', route => route.abort())
    await join(page, server, 'new')
    await expect(page.getByRole('dialog').getByRole('alert')).toContainText(/./)
    await server.remove()
    await expect(question(page)).toBeHidden()

    await takeBack(page)
    // Each pattern stands for one diary, so neither text may be left in the store after the
    // return.
    expect(JSON.stringify(await readStored(page, 'dar-adarave-daily-notes'))).not.toMatch(/gift|40/)
    await openPlanner(page)
    await expect(question(page)).toBeHidden()
  })

  test('loses no diary where a device joins it after a restore, or takes that back before', async ({
    browser,
    address,
    now,
  }) => {
    const server = await openHousehold()
    async function openDevice(stored?: Record<string, string>) {
      const page = await (await newDevice(browser, { address, now, stored })).newPage()
      await openPlanner(page)
      return page
    }
    // This device has both diaries and knows its user, so it brings them to the server before the
    // others join.
    const anns = await openDevice({ ...texts, 'tolvane-multi-user-config': '{"meUserSyncId":"ann"}' })
    await join(anns, server, 'old')
    await expect(anns.getByRole('dialog')).toBeHidden()

    const page = await openDevice()
    await restore(page, now)
    await answer(page, 'Close')
    await join(page, server, 'new')
    await expect(page.getByRole('dialog')).toBeHidden()
    // The question was closed before joining and comes back now, since the diaries still wait for
    // an owner on this device.
    await expect(question(page)).toBeVisible()
    await page.goto('/')
    await press(page, '我的')
    // Once the device has joined, the earlier content can still be saved but no longer brought
    // back.
    await expect(button(page, /^保存导入之前的内容/)).toBeVisible()
    await expect(button(page, /^回到导入之前/)).toHaveCount(0)
    await openPlanner(page)
    await plan(page, 'Tea at 5pm')
    // The clock jumps by three seconds, so that a delayed sending falls due without a real wait.
    await page.clock.fastForward(3000)
    await expect(card(anns, 'Tea')).toBeVisible()
    // Ann's entry comes before Bo's in the stored text, and the pattern asks for both: the device
    // that joined has wiped neither.
    expect(JSON.stringify(await readStored(anns, 'dar-adarave-daily-notes'))).toMatch(/gift.*40/)

    // Here the restore is taken back before joining. The question at the end shows that the
    // diaries came from the server, and that the return was not passed on as a deletion.
    const third = await openDevice()
    await restore(third, now)
    await answer(third, 'Close')
    await takeBack(third)
    await openPlanner(third)
    await join(third, server, 'third')
    await expect(question(third)).toBeVisible()
    for (const device of [anns, page, third]) await device.context().close()
    await server.remove()
  })
})
