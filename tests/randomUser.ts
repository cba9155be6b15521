// Started by `npm run test:random`: somebody who does whatever comes to mind, in two windows, for some minutes. With the
// same seed it is the same again.

import type { Locator, Page } from '@playwright/test'
import { type Chance, seededChance } from '../bench/chance'
import { startAiServer } from './aiServer'
import { calendarOf } from './feedServer'
import { expect, guest, longDone, readStored, test } from './fixture'
import { drag, middleOf } from './gestures'
import { connectPageVault, writeNotes } from './pageVault'
import { startTodoistServer } from './todoistServer'

const seed = Number(process.env.RANDOM_SEED)
const minutes = Number(process.env.RANDOM_MINUTES)
/** Todoist is only for those who plan alone. */
const isShared = seed % 2 === 0
/** Those that people have: a laptop's, a larger one's, and a whole full-HD screen. */
const windowSizes = [
  { width: 1366, height: 650 },
  { width: 1536, height: 730 },
  { width: 1920, height: 970 },
]
const viewport = windowSizes[seed % 3]

const lists = ['dar-adarave-tasks', 'dar-adarave-unscheduled', 'dar-adarave-recycle-bin', 'dar-adarave-recurring-tasks']
const livingLists = lists.filter(name => !name.includes('bin'))
/** What undo has to bring back. Notes written on a card are no step. */
const facts = [
  ...['title', 'date', 'startTime', 'isAllDay', 'deadline', 'completed', 'priority', 'archived', 'subtasks'],
  ...['duration', 'projectId', 'assignedUserSyncIds', 'skipped'],
]
/** Also of the days of a series. */
const factsOf = (task: Record<string, unknown>): unknown[] => [
  ...facts.map(name => task[name] || ''),
  ...Object.values(task.exceptions ?? {}).flatMap(day => factsOf(day).filter(Boolean)),
]

/** A press that follows sooner at the same place is taken for a double click. */
const doubleClickMs = 550

/** A word that stands nowhere else, and that has to be kept: this user deletes nothing for good but subtasks. */
interface Word {
  text: string
  typedIn: Page
  /** Undo may take it back only in the window in which it was typed, before that is loaded anew. */
  visit: number
  isDue: boolean
  isDeleted?: boolean
}

interface User {
  chance: Chance
  newWord(page: Page): string
  /** The words of this text may go from now on, and come back by any undo. */
  deleteWords(text: string): void
  todoist: Awaited<ReturnType<typeof startTodoistServer>>
}

/** Answers what was done; nothing when there was nothing to do it with. */
type Deed = (page: Page, user: User) => Promise<string | undefined>

/** Leaves whatever field has the focus, so that keys reach the page. */
const leaveField = (page: Page) => page.evaluate(() => (document.activeElement as HTMLElement | null)?.blur())

const pressOne =
  (name: RegExp, icon?: string): Deed =>
  async (page, { chance }) => {
    const has = icon ? page.locator(`[data-icon=${icon}]`) : undefined
    const buttons = await page.getByRole('main').getByRole('button', { name }).filter({ has, visible: true }).all()
    if (buttons.length === 0) return
    const button = chance.pick(buttons)
    const label = await button.getAttribute('aria-label')
    // Over a card's title, they come with the pointer.
    await button.hover({ force: true })
    await button.click()
    return label ?? String(name)
  }

const pressKey =
  (key: string): Deed =>
  async page => {
    await leaveField(page)
    await page.keyboard.press(key)
    return key
  }

const comesUp = (dialog: Locator) =>
  dialog.waitFor({ timeout: 3000 }).then(
    () => true,
    () => false,
  )

/** Writes another word behind what a field of the open dialog holds. */
async function writeMore(page: Page, user: User, label: string) {
  const named = { name: label, exact: true }
  const field = page.getByRole('textbox', named).or(page.getByRole('combobox', named))
  const word = user.newWord(page)
  await field.fill(`${await field.inputValue()} ${word}`.trim())
  return word
}

const edit: Deed = async (page, user) => {
  const opened = await pressOne(/^编辑：/)(page, user)
  if (!opened) return
  // Repeating tasks have no form here.
  if (!(await comesUp(page.getByRole('dialog')))) return `${opened} repeats`
  if (user.chance.percent(20)) {
    await page.getByRole('button', { name: '放入回收站' }).click()
    return `bin after ${opened}`
  }
  const word = await writeMore(page, user, user.chance.pick(['要做什么', '补充说明']))
  if (user.chance.percent(30)) await page.getByLabel('安排到哪一天').fill(`2026-03-${user.chance.between(10, 28)}`)
  await page.getByRole('button', { name: '保存待办' }).click()
  return `${opened}: ${word}`
}

/** Beside its title, which a double click would rename. */
const doubleClickCard: Deed = async (page, { chance }) => {
  const times = page
    .getByRole('main')
    .locator('[role=group][data-task-id]')
    .getByText(/\d min$/)
  const shown = await times.filter({ visible: true }).all()
  if (shown.length === 0) return
  await chance.pick(shown).dblclick()
  return 'double click'
}

const calmDeeds: Deed[] = [
  async (page, user) => {
    const word = user.newWord(page)
    const field = page.getByRole('textbox', { name: '快速添加待办' })
    await field.fill(`Plan ${word}`)
    await field.press('Enter')
    return `add ${word}`
  },
  async (page, user) => {
    const word = user.newWord(page)
    const field = page.getByRole('textbox', { name: '今天的随想' })
    await field.fill(`${await field.inputValue()} ${word}`.trim())
    await field.blur()
    return `diary ${word}`
  },
  edit,
  edit,
  async (page, user) => {
    await page.getByRole('button', { name: '我的', exact: true }).click()
    await page.getByRole('button', { name: /^回收站/ }).click()
    const buttons = await page.getByRole('button', { name: '恢复', exact: true }).all()
    if (buttons.length > 0) await user.chance.pick(buttons).click()
    await page.getByRole('button', { name: '关闭', exact: true }).click()
    await page.getByRole('button', { name: '今日', exact: true }).click()
    return buttons.length > 0 ? 'restore' : 'look into the bin'
  },
  pressOne(/^(取消)?完成：/),
  pressOne(/^(前一天|后一天)$/),
  pressOne(/^(日常待办|收件箱)/),
]

/** In whatever language the page speaks. */
async function addByKey(page: Page, key: string, title: string, choose?: (dialog: Locator) => Promise<unknown>) {
  await leaveField(page)
  await page.keyboard.press(key)
  const dialog = page.getByRole('dialog')
  const field = dialog.getByRole('combobox').first()
  await field.fill(title)
  await choose?.(dialog)
  await field.press('Enter')
  await expect(dialog).toBeHidden()
}

const addTask =
  (key: string): Deed =>
  async (page, user) => {
    const word = user.newWord(page)
    await addByKey(page, key, `Plan ${word}`)
    return `${key} ${word}`
  }

/** What a title says of its hours, when the task then begins, and for how many minutes. */
const hoursInTitles = [
  ['en', 'friday 4-8', '16:00', 240],
  ['en', 'tomorrow 9-6', '09:00', 540],
  ['en', 'tonight 10-6am', '22:00', 480],
  ['de', 'von morgens 8 bis abends 6', '08:00', 600],
  ['es', 'mañana de 10 de la noche a 6', '22:00', 480],
  ['fr', 'demain de 22h à 6h', '22:00', 480],
  ['zh-CN', '晚8点', '20:00', 30],
] as const

const addWithHours: Deed = async (page, user) => {
  async function speak(language: string) {
    await pressKey('s')(page, user)
    await page.locator('#settings-language').selectOption(language)
    await page.locator(`html[lang=${language}]`).waitFor()
    await page.keyboard.press('Escape')
  }
  const [language, said, startTime, duration] = user.chance.pick(hoursInTitles)
  const title = `Plan ${user.newWord(page)}`
  await speak(language)
  // The words of a language are fetched when it is first chosen. Nobody else types that fast.
  await addByKey(page, 'n', `${title} ${said}`, dialog => dialog.locator('button .lucide-clock').waitFor())
  const added = async () =>
    (await readStored(page, 'dar-adarave-tasks')).find((task: { title: string }) => task.title === title)
  await expect.poll(added, said).toMatchObject({ startTime, duration })
  await speak('en')
  return `${language}: ${title} ${said}`
}

/** For one person alone, once or as a series, and perhaps for the project. What is Bo's leaves the screen. */
const addForOne: Deed = async (page, { chance, newWord }) => {
  const [word, name] = [newWord(page), chance.pick(['Ann', 'Bo'])]
  const title = `Plan ${word}${chance.pick(['', ' every day'])}`
  const project = chance.pick(['No project', 'Garden'])
  await addByKey(page, 'n', title, async dialog => {
    // The task takes its people from the project.
    await dialog.getByLabel('Project', { exact: true }).selectOption(project)
    await dialog
      .getByRole('group', { name: /^Assign to/ })
      .getByRole('button', { name })
      .click()
  })
  return `for ${name}, ${project}: ${title}`
}

/** It gets its time: the next open slot. */
const scheduleIdea: Deed = async (page, { chance }) => {
  await leaveField(page)
  await page.keyboard.press('u')
  const list = page.getByRole('dialog')
  await list.waitFor()
  const done = page.getByRole('checkbox', { checked: true })
  const ideas = await list.getByRole('listitem').filter({ hasNot: done }).all()
  if (ideas.length === 0) {
    await page.keyboard.press('Escape')
    return
  }
  const idea = chance.pick(ideas)
  const title = await idea.innerText()
  await idea.hover()
  await idea.getByRole('button', { name: /^Show actions/ }).click()
  await idea.getByRole('menuitem', { name: 'Schedule at next open slot' }).click()
  await page.keyboard.press('Escape')
  await expect(list).toBeHidden()
  return `next open slot: ${title}`
}

/** The project's session of a day: its first task is done, and then the session. */
const holdSession: Deed = async (page, { chance }) => {
  const sessions = await page.locator('[data-focus-session]').filter({ visible: true }).all()
  if (sessions.length === 0) return
  await chance.pick(sessions).click({ button: 'right', position: { x: 3, y: 12 } })
  const dialog = page.getByRole('dialog', { name: 'Garden' })
  const start = dialog.getByRole('button', { name: 'hyperZELVO' })
  await dialog.waitFor()
  if (!(await start.isVisible())) {
    await page.keyboard.press('Escape')
    return 'session was held'
  }
  await start.click()
  await dialog.getByRole('button', { name: 'Start hyperZELVO' }).click()
  const [task] = await dialog.getByRole('button', { name: 'Mark complete' }).all()
  await task?.click()
  const end = dialog.getByRole('button', { name: 'End Session' })
  const done = dialog.getByRole('button', { name: 'Done' })
  await end.or(done).waitFor()
  if (await end.isVisible()) {
    for (const _ of ['in the session', 'in its question']) {
      // In a low window, both stand where the last press was.
      await page.waitForTimeout(doubleClickMs)
      await end.click()
    }
  }
  await done.click()
  await expect(dialog).toBeHidden()
  return `session${task ? ' with a task' : ''}`
}

const addSubtask: Deed = async (page, user) => {
  if (!(await pressOne(/^Notes & subtasks$/)(page, user))) return
  const word = user.newWord(page)
  const field = page.getByRole('textbox', { name: 'Add subtask' }).last()
  await field.fill(`Step ${word}`)
  await field.press('Enter')
  await page.keyboard.press('Escape')
  return `add subtask ${word}`
}

const changeSubtask: Deed = async (page, user) => {
  if (!(await pressOne(/^Notes & subtasks$/, 'ListChecks')(page, user))) return
  const rows = page.locator('[data-card-notes]').last().getByRole('listitem')
  await rows.first().waitFor()
  const row = user.chance.pick(await rows.all())
  const title = row.getByTitle('Edit subtask')
  const text = await title.innerText()
  const deed = user.chance.pick(['tick', 'rename', 'delete'])
  if (deed === 'tick') await row.getByRole('checkbox').click()
  else if (deed === 'rename') {
    await title.dblclick()
    const field = row.getByRole('textbox')
    await field.fill(`${text} ${user.newWord(page)}`)
    await field.press('Enter')
  } else {
    user.deleteWords(text)
    await row.getByRole('button', { name: /^Delete subtask/ }).click()
  }
  await page.keyboard.press('Escape')
  return `${deed} subtask ${text}`
}

/** An all-day task comes or goes above the present hour: that isn't covered, and moves no further than it has to. */
const changeLane: Deed = async (page, user) => {
  await pressKey('t')(page, user)
  const now = await page.evaluate(() => new Date().getHours())
  const slots = page.locator('.calendar-slot')
  const days = (await slots.count()) / 24
  // Midnight follows the header: above it, nothing could make up for that.
  if (now === 0 || days === 0) return
  const [hour, lane] = [slots.nth(now * days), page.locator('[data-all-day-row]')]
  const header = page.locator('.sticky:has([data-day-header])')
  // What comes into the header soon after a press covers the hour, as it moves nothing under the pointer.
  await page.waitForTimeout(2000)
  const before = await hour.boundingBox()
  const leaving = await lane.getByRole('button', { name: 'Move to Inbox' }).all()
  const isLeaving = user.chance.percent(50) && leaving.length > 0
  if (isLeaving) await user.chance.pick(leaving).click()
  else await addByKey(page, 'n', `Plan ${user.newWord(page)}`, dialog => dialog.getByRole('checkbox').check())
  await page.waitForTimeout(500)
  const { y, height } = await middleOf(header)
  const least = Math.max(before?.y ?? 0, y + height / 2)
  expect((await hour.boundingBox())?.y, 'where the present hour begins').toBeCloseTo(least, 0)
  return isLeaving ? 'all day no more' : 'all day'
}

/** The arrows beside the dates stay under the pointer. */
const pressArrow: Deed = async (page, { chance }) => {
  const bar = page.getByRole('banner')
  const dates = bar.getByRole('heading', { level: 1 })
  const name = chance.pick(['Next', 'Back'])
  const { x, y } = await middleOf(bar.getByRole('button', { name, exact: true }))
  const times = chance.between(2, 5)
  for (let time = 0; time < times; time++) {
    const before = await dates.innerText()
    await page.mouse.click(x, y)
    await expect(dates).not.toHaveText(before, { useInnerText: true })
  }
  return `${name}, ${times} times`
}

/** The lower edge of a card ends within a quarter hour of the pointer, also where the wheel is turned meanwhile. */
const pullEdge: Deed = async (page, { chance }) => {
  const cards = await page.locator('[data-date-column] [data-task-id]:has([data-resize-grip])').all()
  if (cards.length === 0) return
  const picked = chance.pick(cards)
  const id = await picked.getAttribute('data-task-id')
  const date = await picked.locator('xpath=ancestor::*[@data-date-column]').getAttribute('data-date-column')
  const card = page.locator(`[data-date-column="${date}"] [data-task-id="${id}"]:has([data-resize-grip])`)
  await card.locator('[data-resize-grip]').hover()
  const { x } = await middleOf(card)
  const { height: lowest } = page.viewportSize() ?? { height: 0 }
  const [y, turn] = [chance.between(5, lowest - 5), chance.pick([0, -200, 200])]
  await page.mouse.down()
  await page.mouse.move(x, y, { steps: 5 })
  await page.mouse.wheel(0, turn)
  await page.waitForTimeout(300)
  await page.mouse.move(x + 1, y)
  await page.mouse.up()
  // What goes on in the next day has no edge in this one, and nothing gets shorter than a quarter hour.
  const quarter = 40
  for (const { y: middle, height } of await Promise.all((await card.all()).map(middleOf))) {
    const wanted = Math.max(y, middle - height / 2 + quarter)
    expect(Math.abs(middle + height / 2 - wanted), 'from the edge to the pointer').toBeLessThan(quarter)
  }
  return `pull ${id} to ${y}, wheel ${turn}`
}

/** What was missed is led to. A day of a series that no view shows opens in its form. */
const reviewWeek: Deed = async (page, user) => {
  await pressKey(',')(page, user)
  await page.getByRole('button', { name: 'Weekly Review' }).click()
  const review = page.getByRole('dialog', { name: 'Weekly Review' })
  await review.waitFor()
  const missed = await review.getByRole('listitem').getByRole('button').all()
  if (missed.length === 0) {
    await page.keyboard.press('Escape')
    return 'nothing was missed'
  }
  const task = user.chance.pick(missed)
  const title = await task.textContent()
  await task.click()
  await expect(review).toBeHidden()
  const form = page.getByRole('dialog')
  if (!(await form.isVisible())) return `led to ${title}`
  const date = form.getByRole('button', { name: /^Date, / })
  let change = 'another date'
  if (user.chance.percent(50) && (await date.isEnabled())) {
    await date.press('Enter')
    for (const key of ['ArrowDown', 'ArrowRight', 'Enter']) await page.keyboard.press(key)
  } else change = await writeMore(page, user, 'Title')
  await form.getByRole('button', { name: 'Save Changes' }).click()
  await expect(form).toBeHidden()
  return `missed ${title}: ${change}`
}

/** Makes the window narrow and wide again in the middle of the notes, and goes on writing. */
async function resizeAndType(page: Page, user: User) {
  const size = page.viewportSize()
  if (!size) return
  await page.keyboard.press('End')
  for (const width of [600, size.width]) {
    await page.keyboard.type(` ${user.newWord(page)}`)
    await page.setViewportSize({ ...size, width })
    await expect(page.getByRole('textbox', { name: 'Notes', exact: true }).last()).toBeFocused()
  }
  await page.keyboard.type(` ${user.newWord(page)}`)
}

/** A timetable from a file takes the place of the last one. */
const importFile: Deed = async (page, user) => {
  const { chance } = user
  // Of the present month, as a file of old events is refused.
  const month = await page.evaluate(() => new Date().toLocaleDateString('sv').slice(0, 7).replace('-', ''))
  const days = [10, 11, 12, 13, 14].filter(() => chance.percent(50))
  const lessons = days.map(day => ({ title: `Lesson ${day}`, lines: `DTSTART;VALUE=DATE:${month}${day}` }))
  await pressKey('s')(page, user)
  const section = page.getByRole('dialog').getByRole('button', { name: 'Calendar Sync' })
  if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
  const file = { name: 'lessons.ics', mimeType: 'text/calendar', buffer: Buffer.from(calendarOf(lessons)) }
  await page.locator('input[type=file][accept*=ics]').setInputFiles(file)
  await page.getByRole('button', { name: chance.pick(['As Calendar Events', 'As Task Calendar']) }).click()
  await page.getByRole('button', { name: 'OK', exact: true }).click()
  return `import lessons of ${days}`
}

const classicDeeds: Deed[] = [
  importFile,
  addTask('n'),
  addTask('i'),
  addWithHours,
  ...(isShared ? [addForOne] : []),
  scheduleIdea,
  holdSession,
  addSubtask,
  changeSubtask,
  changeLane,
  pullEdge,
  reviewWeek,
  pressArrow,
  // An idea for some day; the list is closed before Enter.
  async (page, user) => {
    const word = user.newWord(page)
    await leaveField(page)
    await page.keyboard.press('u')
    await page.getByRole('textbox', { name: /^Add to Anytime/ }).fill(`Idea ${word}`)
    await page.keyboard.press('Escape')
    await expect(page.getByRole('dialog')).toBeHidden()
    return `idea ${word}`
  },
  // A model says how long it takes.
  async (page, user) => {
    const word = user.newWord(page)
    await leaveField(page)
    await page.keyboard.press('n')
    const dialog = page.getByRole('dialog')
    const title = dialog.getByLabel('Title', { exact: true })
    await title.fill(`Guess ${word}`)
    await dialog.getByRole('button', { name: 'AI', exact: true }).click()
    await page.getByText('45 min · #garden').waitFor()
    await page.keyboard.press('Enter')
    await title.press('Enter')
    await expect(dialog).toBeHidden()
    return `guess ${word}`
  },
  // For the voice input, and typed.
  async (page, user) => {
    const word = user.newWord(page)
    await leaveField(page)
    await page.keyboard.press('v')
    await page.getByRole('button', { name: 'Or type instead' }).click()
    await page.getByRole('textbox').fill(`Say ${word}`)
    await page.keyboard.press('Enter')
    await page.getByRole('button', { name: 'Add Task' }).waitFor()
    await page.keyboard.press('Enter')
    await expect(page.getByRole('dialog')).toBeHidden()
    return `say ${word}`
  },
  async (page, user) => {
    const opened = await (user.chance.percent(50) ? doubleClickCard : pressOne(/^Edit$/))(page, user)
    if (!opened) return
    const word = await writeMore(page, user, 'Title')
    await page.keyboard.press('Enter')
    await expect(page.getByRole('dialog')).toBeHidden()
    return `${opened}: ${word}`
  },
  pressOne(/^Mark (in)?complete$/),
  // Not "Delete": that is for days of a series, and for good.
  pressOne(/^(Postpone to|Move to Inbox|To Inbox|Schedule for today|Move to Recycle Bin)/),
  async (page, user) => {
    if (!(await pressOne(/^Notes & subtasks$/)(page, user))) return
    const field = page.getByRole('textbox', { name: 'Notes', exact: true }).last()
    const text = page.getByRole('button', { name: 'Edit Notes' }).last()
    await field.or(text).first().waitFor()
    if (await text.isVisible()) await text.press('Enter')
    const word = user.newWord(page)
    await field.fill(`${await field.inputValue()} ${word}`.trim())
    if (user.chance.percent(30)) await resizeAndType(page, user)
    await page.keyboard.press('Escape')
    return `notes ${word}`
  },
  // To wherever it falls.
  async (page, { chance }) => {
    const cards = await page.locator('[data-date-column], [data-inbox]').getByRole('group').all()
    const { width, height } = page.viewportSize() ?? { width: 0, height: 0 }
    const to = { x: chance.between(5, width - 5), y: chance.between(5, height - 5) }
    if (cards.length === 0) return
    const card = chance.pick(cards)
    await card.scrollIntoViewIfNeeded()
    await drag(page, card, to)
    return `drag to ${to.x}, ${to.y}`
  },
  async (page, { chance }) => {
    const columns = await page.locator('[data-date-column], [data-week-col]').all()
    if (columns.length === 0) return
    await chance.pick(columns).click({ button: 'right', force: true, position: { x: 5, y: chance.between(5, 300) } })
    const menu = page.getByRole('dialog')
    const entry = menu.getByRole('button', { name: /^(Add a Frame|Skip this day)/ })
    // The edge by which a card is drawn longer has none.
    if (!(await comesUp(menu))) return 'no menu'
    const label = (await entry.isVisible()) ? await entry.textContent() : null
    if (label) await entry.click()
    if (label?.startsWith('Add')) {
      await menu.getByLabel('Name', { exact: true }).fill('Quiet')
      await page.keyboard.press('Enter')
    }
    // What lies there may have another menu, and a frame in the way of another is refused.
    while (await menu.isVisible()) await page.keyboard.press('Escape')
    return label ? `frame: ${label}` : 'another menu'
  },
  (page, user) => pressKey(user.chance.pick(['ArrowLeft', 'ArrowRight', 't', ',', '.']))(page, user),
]

/** Another program adds a line to today's note, and the user comes back to the planner. */
const writeOutside: Deed = async (page, user) => {
  const word = user.newWord(page)
  const name = await page.evaluate(() => `${new Date().toLocaleDateString('sv')}.md`)
  const line = user.chance.pick([`- [ ] Plan ${word}`, `- [ ] 17:00 Plan ${word}`, `Thought ${word}`])
  await writeNotes(page, [{ name, text: `${line}\n` }])
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  await page.waitForFunction(text => Object.values(localStorage).join(' ').includes(text), word)
  return `outside: ${line}`
}

/** Another task was planned in Todoist. */
const importTodoist: Deed = async (page, user) => {
  const word = user.newWord(page)
  const date = await page.evaluate(() => new Date().toLocaleDateString('sv'))
  user.todoist.setItem(word, { content: `Plan ${word}`, due: { date } })
  await pressKey('s')(page, user)
  const section = page.getByRole('button', { name: 'Todoist Sync' })
  if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
  const [token, sync] = [
    page.getByLabel('Personal API token'),
    page.getByRole('button', { name: 'Sync now', exact: true }),
  ]
  await token.or(sync).first().waitFor()
  if (await token.isVisible()) {
    await token.fill(user.todoist.token)
    await page.getByRole('button', { name: 'Connect and load preview' }).click()
  }
  await sync.click()
  await page.waitForFunction(text => Object.values(localStorage).join(' ').includes(text), word)
  await page.keyboard.press('Escape')
  return `Todoist: ${word}`
}

const undo = pressKey('Control+z')
const redo = pressKey('Control+y')

/** Each day has a session for it. */
const project = {
  'dar-adarave-goals-projects-enabled': 'true',
  'dar-adarave-projects': JSON.stringify([
    {
      id: 'garden',
      title: 'Garden',
      status: 'active',
      hyperzelvo: {
        enabled: true,
        scheduledDays: ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'],
        scheduledTime: '15:00',
        createdAt: '2026-03-11T06:00:00Z',
      },
    },
  ]),
}
/** Nobody has done it on Monday, and today it is just running. */
const series = {
  'dar-adarave-recurring-tasks': JSON.stringify([
    {
      id: 'plants',
      title: 'Water the plants',
      startTime: '09:00',
      duration: 30,
      recurrence: { type: 'weekly', daysOfWeek: [1, 3, 4], startDate: '2026-03-02' },
    },
  ]),
}
/** On Ann's device. */
const household = {
  'tolvane-multi-user-enabled': 'true',
  'tolvane-users': JSON.stringify(['Ann', 'Bo'].map(name => ({ id: name, syncId: name, name }))),
  'tolvane-multi-user-config': JSON.stringify({ meUserSyncId: 'Ann' }),
}

test.use({
  viewport,
  now: '2026-03-11T09:10:00+01:00',
  stored: { ...guest, ...longDone, ...project, ...series, ...(isShared && household) },
})

test(`a random user, seed ${seed}`, async ({ context, page }) => {
  test.setTimeout((minutes + 3) * 60_000)
  const chance = seededChance(seed)
  const other = await context.newPage()
  const windows = [page, other]
  const words: Word[] = []
  const done: string[] = []
  const visits = new Map(windows.map(window => [window, 0]))
  const visit = (window: Page) => visits.get(window) ?? 0
  const todoist = await startTodoistServer()
  todoist.setProject('inbox', { name: 'Inbox' })
  const ai = await startAiServer(context)
  ai.state.answer = ({ user }) => {
    const newTasks = [{ title: /Say \w+/.exec(user)?.[0] }]
    return JSON.stringify({ duration: 45, tags: ['garden'], newTasks, edits: [] })
  }
  const user: User = {
    chance,
    todoist,
    newWord(typedIn) {
      const text = `zu${String(words.length)
        .padStart(4, '0')
        .replace(/\d/g, digit => 'abcdefghij'.charAt(+digit))}`
      words.push({ text, typedIn, visit: visit(typedIn), isDue: true })
      return text
    },
    deleteWords(text) {
      for (const word of words) word.isDeleted ||= text.includes(word.text)
    },
  }

  const isClassic = (window: Page) => window.url().includes('classic')
  async function open(window: Page) {
    await window.goto(chance.pick(['/', '/?layout=classic&view=day', '/?layout=classic&view=week']))
    await arrive(window)
  }
  async function arrive(window: Page) {
    visits.set(window, visit(window) + 1)
    await expect(window.getByRole('main')).toBeVisible()
  }
  const readLists = (names: string[]) =>
    page.evaluate(keys => keys.map(key => JSON.parse(localStorage.getItem(key) ?? '[]')), names)

  async function check(undoneIn?: Page) {
    const ids = (await readLists(lists)).flat().map(task => String(task.id))
    expect(
      ids.filter((id, index) => ids.indexOf(id) !== index),
      'tasks in two lists',
    ).toEqual([])
    // A text that somebody has typed over, or taken back, is kept for the vault alone.
    const stored = await page.evaluate(() =>
      Object.values(localStorage)
        .join(' ')
        .replace(/"typedOver":"(\\.|[^"\\])*"/g, ''),
    )
    // A title that undo takes back stands in its line of the vault, and in what the task knows of that, until the next pass.
    const besideLines = stored
      .replace(/"obsidianRawTitle":"(\\.|[^"\\])*"|"obsidianRead":\{[^}]*\}/g, '')
      .replace(/(?<="|\\n)- \[.\] (\\[^n]|[^"\\])*/g, '')
    for (const word of words) {
      const mayGo = word.isDeleted || (word.typedIn === undoneIn && word.visit === visit(undoneIn))
      if (word.isDue && !mayGo) expect(stored.includes(word.text), `"${word.text}" is stored`).toBe(true)
      else word.isDue = besideLines.includes(word.text)
    }
    for (const window of windows) await expect(window.getByText('Something went wrong')).toHaveCount(0)
  }

  async function act(window: Page, deed: Deed, name = '') {
    // One that lies behind another is drawn once a second.
    await window.bringToFront()
    const result = await deed(window, user)
    if (!result) return false
    done.push(`${windows.indexOf(window) + 1} ${isClassic(window) ? 'classic' : 'calm'}: ${name}${result}`)
    await window.waitForTimeout(doubleClickMs)
    return true
  }
  const deedFor = (window: Page) => chance.pick(isClassic(window) ? classicDeeds : calmDeeds)

  /** Two windows, and undo in both. */
  async function workAround() {
    for (let step = 0; step < 25; step++) {
      const window = chance.pick(windows)
      const goesBack = chance.percent(15)
      const outside = isClassic(window) && !isShared ? [writeOutside, importTodoist] : [writeOutside]
      const deed = chance.percent(15) ? chance.pick(outside) : deedFor(window)
      await act(window, goesBack ? chance.pick([undo, redo]) : deed)
      await check(goesBack ? window : undefined)
    }
  }

  /** What undo takes back since the window was loaded, and redo makes again, is all that was done there. */
  async function thereAndBack(window: Page) {
    // A task of the vault gets another id as soon as its line has a reference.
    const keyOf = ({ id, title }: Record<string, unknown>) => (String(id).startsWith('obsidian-') ? title : id)
    const state = async () =>
      (await readLists(livingLists)).map(list =>
        Object.fromEntries(list.map((task: Record<string, unknown>) => [keyOf(task), factsOf(task)])),
      )
    await open(window)
    // The next pass brings back what lies in the bin while its line stands in the vault.
    await act(window, writeOutside)
    const before = await state()
    const steps = chance.between(1, 8)
    for (let step = 0; step < steps; step++) await act(window, deedFor(window))
    await check()
    const after = await state()
    for (let step = 0; step < steps; step++) await act(window, undo)
    expect(await state(), 'all is taken back').toEqual(before)
    for (let step = 0; step < steps; step++) await act(window, redo)
    expect(await state(), 'all is made again').toEqual(after)
    await check(window)
  }

  async function wait(hours: number) {
    done.push(`${hours} hours later`)
    await context.clock.fastForward(hours * 3_600_000)
    await check()
  }

  async function sleep() {
    done.push('midnight')
    for (const window of windows) {
      await leaveField(window)
      // A notice under the pointer stays, and then the window isn't loaded anew.
      await window.mouse.move(0, 0)
    }
    const reloads = windows.map(window => window.waitForEvent('load'))
    const msLeft = await page.evaluate(() => new Date().setHours(24, 0, 0, 0) - Date.now())
    await context.clock.fastForward(msLeft - 1000)
    await context.clock.runFor(60_000)
    await Promise.all(reloads)
    for (const window of windows) await arrive(window)
    await check()
  }

  try {
    await page.goto('/storage-bridge.html')
    await connectPageVault(page, [])
    const aiConfig = JSON.stringify({ enabled: true, provider: 'ollama', baseUrl: ai.address, model: 'small' })
    await page.evaluate(config => localStorage.setItem('dar-adarave-ai-config', config), aiConfig)
    for (const window of windows) await todoist.answerFor(window)
    for (const window of windows) await open(window)
    for (const end = Date.now() + minutes * 60_000; Date.now() < end; ) {
      await workAround()
      await thereAndBack(chance.pick(windows))
      const hoursLeft = 23 - (await page.evaluate(() => new Date().getHours()))
      await (hoursLeft === 0 || chance.percent(40) ? sleep() : wait(chance.between(1, hoursLeft)))
    }
  } catch (error) {
    console.log(`Seed ${seed}, the last of ${done.length} steps:\n${done.slice(-40).join('\n')}`)
    throw error
  } finally {
    ai.close()
    todoist.stop()
  }
  console.log(`${done.length} steps, ${words.length} words, and none was lost.`)
})
