import type { Page } from '@playwright/test'
import { expect, expectAccessible, guest, longDone, phone, readStored, test } from './fixture'
import { press } from './gestures'
import { button, card, storedTask } from './tasksToEdit'
import { startTodoistServer, type TodoistFault } from './todoistServer'
import { connectTodoist, fillTodoist, openTodoist, syncTodoist } from './todoistSteps'

// The 24-hour setting matters to the first test, which picks the hour 16 by its label.
test.use({
  stored: { ...guest, ...longDone, 'dar-adarave-use-24h-clock': 'true' },
  viewport: { width: 1440, height: 900 },
})

/**
 * Shared by the tests and replaced before each one, so items, faults and recorded requests do not
 * carry over.
 */
let todoist: Awaited<ReturnType<typeof startTodoistServer>>
// The order counts: the server is filled and answering before the page loads. Its clock stands on
// 11 March 2026, the day on which the bank item is expected.
test.beforeEach(async ({ page }) => {
  todoist = await startTodoistServer(() => new Date('2026-03-11T09:45:00+01:00'))
  fillTodoist(todoist)
  await todoist.answerFor(page)
  await page.goto('/?layout=classic')
  await openTodoist(page)
})
test.afterEach(() => todoist.stop())

const taskId = (item: string) => `todoist:7001:${item}`
/**
 * Looks through both stored lists, since an item may have a place in the calendar or none. The
 * result is undefined when neither list holds it, which the tests use to show that an item was not
 * imported or stays deleted.
 */
const storedItem = async (page: Page, item: string) => {
  const lists = await Promise.all(['tasks', 'unscheduled'].map(list => readStored(page, `dar-adarave-${list}`)))
  return lists.flat().find(task => task?.id === taskId(item))
}
const chooseAll = (page: Page) => page.getByLabel('Sync mode').selectOption('all')

/** Everything from Todoist stands in the planner, whose settings are closed. */
async function importAll(page: Page) {
  // Needs the settings open, as they are after the setup. Escape comes last because the cards are
  // used with the settings closed.
  await connectTodoist(page)
  await chooseAll(page)
  await syncTodoist(page)
  await page.keyboard.press('Escape')
}

/** Brings news while the planner is open, and leaves the settings again. */
async function syncAgain(page: Page) {
  // Expects closed settings, so it opens them first.
  await press(page, 'Settings')
  await syncTodoist(page)
  await page.keyboard.press('Escape')
}

/**
 * Finds the card by its id, not its title, so an item can be renamed whatever it is called by
 * then.
 */
async function rename(page: Page, item: string, title: string) {
  await card(page, taskId(item)).press('Enter')
  await page.getByRole('combobox', { name: 'Title' }).fill(title)
  await button(page, 'Save Changes').click()
}

test('what stands in Todoist comes when asked for, and both sides go on', async ({ page }) => {
  await connectTodoist(page)
  await expect(page.getByText('2 active tasks match')).toBeVisible()
  await chooseAll(page)
  await expect(page.getByText('4 active tasks match')).toBeVisible()
  // Choosing a mode only changes the count of matches; nothing is stored until the sync.
  expect(await storedItem(page, 'milk')).toBeUndefined()
  await syncTodoist(page)
  await expect(page.getByText('calendar 3 · inbox 1')).toBeVisible()
  await expectAccessible(page, 'main [data-task-id], [data-date-column]')
  await page.keyboard.press('Escape')
  expect(await storedItem(page, 'bank')).toMatchObject({
    date: '2026-03-11',
    startTime: '14:00',
    notes: 'Ask for Ms Lee',
  })

  // Three local edits come before the next sync: bank gets a new title and the time 16:30, and
  // book is deleted.
  await rename(page, 'bank', 'Call Ms Lee')
  await card(page, taskId('bank')).press('Enter')
  await button(page, /^Time/).click()
  for (const name of ['16', '30', 'OK']) await button(page, name).click()
  await button(page, 'Save Changes').click()
  await page.getByRole('tab', { name: 'Inbox' }).click()
  await card(page, taskId('book')).press('Enter')
  await button(page, 'Delete').click()

  todoist.setItem('bank', { due: { date: '2026-03-11T11:00:00' } })
  todoist.setItem('roses', { content: 'Cut all roses', due: { date: '2026-03-12' } })
  todoist.setItem('milk', { is_deleted: true })
  await syncAgain(page)
  expect(await storedItem(page, 'bank')).toMatchObject({ title: 'Call Ms Lee', startTime: '16:30' })
  expect(await storedItem(page, 'roses')).toMatchObject({ title: 'Cut all roses', date: '2026-03-12' })
  expect(await storedItem(page, 'milk')).toMatchObject({ title: 'Buy milk', completed: false })
  expect(await storedItem(page, 'book')).toBeUndefined()

  // Closing an item, unlike deleting it, reaches the planner: the task becomes completed and keeps
  // its date.
  todoist.close('roses')
  await syncAgain(page)
  expect(await storedItem(page, 'roses')).toMatchObject({ completed: true, date: '2026-03-12' })
})

test('a tick closes the item in Todoist, once, even when the answer is lost', async ({ page }) => {
  await importAll(page)
  await press(page, 'Settings')
  // Writeback is switched on before the tick, so that the tick is one to be sent.
  await page.getByText('Optional completion writeback').click()
  await page.getByRole('switch', { name: 'Write completed ordinary leaf tasks' }).check()
  await page.keyboard.press('Escape')
  await card(page, taskId('bank')).getByRole('button', { name: 'Mark complete' }).click()

  await press(page, 'Settings')
  // The connection breaks only after the commands have arrived, so the planner sees a failure and
  // has to send the completion again.
  todoist.fault = 'cut after commands'
  await press(page, 'Sync now')
  await expect(page.getByText('The request failed or timed out.')).toBeVisible()
  todoist.fault = null
  await syncTodoist(page)
  expect(todoist.item('bank')).toMatchObject({ checked: true })
  expect(todoist.item('milk')).toMatchObject({ checked: false })
  // A set of size one means that something was sent and that any repeat carried the same uuid,
  // which lets the receiver recognise it as the same command.
  expect(new Set(todoist.sent.map(({ uuid }) => uuid)).size).toBe(1)
  await expect(page.getByText('queued completion operations')).toBeHidden()
})

test('who has changed both sides is asked, and can take the answer back', async ({ page }) => {
  await importAll(page)
  // Both titles are changed on both sides before a sync, so neither side can simply be taken.
  await rename(page, 'milk', 'Buy oat milk')
  await rename(page, 'bank', 'Call Ms Lee')
  todoist.setItem('milk', { content: 'Buy soy milk' })
  todoist.setItem('bank', { content: 'Call the bank again' })
  await press(page, 'Settings')
  await syncTodoist(page)
  // Each question is found by the local title it shows, so the two answers cannot be mixed up.
  const question = (title: string) => page.getByRole('listitem').filter({ hasText: `Title: ${title}` })
  await question('Buy oat milk').getByRole('button', { name: 'Use Todoist value' }).click()
  await question('Call Ms Lee').getByRole('button', { name: 'Keep local value' }).click()
  await expect(page.getByText('Both sides changed')).toBeHidden()
  // A second sync shows that the answers last: the same differences must not be asked about again.
  await syncTodoist(page)
  await expect(page.getByText('Both sides changed')).toBeHidden()
  await page.keyboard.press('Escape')
  expect(await storedTask(page, 'Buy soy milk')).toBeTruthy()
  expect(await storedTask(page, 'Call Ms Lee')).toBeTruthy()
})

test('after a disconnect the tasks stay, and connecting again doubles none', async ({ page }) => {
  await importAll(page)
  await press(page, 'Settings')
  await press(page, 'Disconnect')
  await expect(page.getByLabel('Personal API token')).toBeVisible()
  // Both storages are copied into plain objects, so the search covers every key and value left
  // after the disconnect.
  expect(await page.evaluate(() => JSON.stringify([{ ...localStorage }, { ...sessionStorage }]))).not.toContain(
    'secret-token',
  )
  // Taken before connecting again, so a doubled or altered task would show as a difference.
  const before = await readStored(page, 'dar-adarave-tasks')
  await connectTodoist(page)
  await syncTodoist(page)
  await expect(page.getByText('no duplicates were added')).toBeVisible()
  expect(await readStored(page, 'dar-adarave-tasks')).toEqual(before)
})

/**
 * Pairs each fault with the message the form must show. 429 stands last because it starts a
 * waiting time in which further presses send nothing, which would spoil any case after it.
 */
const faults: [TodoistFault, string][] = [
  [401, 'Todoist rejected this token.'],
  [403, 'Todoist rejected this token.'],
  [500, 'Todoist request failed.'],
  ['cut before commands', 'The request failed or timed out.'],
  ['web page', 'Unexpected Todoist response.'],
  ['missing list', 'Unexpected Todoist response.'],
  ['another user', 'The Todoist account changed.'],
  [429, 'Todoist rate limit reached.'],
]

test('whatever Todoist answers, the plans stay as they are, and the form says what is wrong', async ({ page }) => {
  await connectTodoist(page, 'guessed')
  await expect(page.getByText('Todoist rejected this token.')).toBeVisible()
  await connectTodoist(page)
  await syncTodoist(page)
  const before = await readStored(page, 'dar-adarave-tasks')
  // A change is left waiting on the server, so a faulty answer that was applied anyway would show
  // in the stored tasks.
  todoist.setItem('milk', { content: 'Buy soy milk' })
  for (const [fault, message] of faults) {
    todoist.fault = fault
    await press(page, 'Sync now')
    // The fault is given as the label of the check, since several faults share one message.
    await expect(page.getByText(message), String(fault)).toBeVisible()
    expect(await readStored(page, 'dar-adarave-tasks')).toEqual(before)
  }
  todoist.fault = null
  // Counts the requests up to the rate limit. Pressing at once and again 50 seconds later must add
  // none; another 11 seconds makes 61, after which a sync goes through and brings the waiting
  // title.
  const asked = todoist.asked.length
  await press(page, 'Sync now')
  await page.clock.fastForward(50_000)
  await press(page, 'Sync now')
  expect(todoist.asked).toHaveLength(asked)
  await page.clock.fastForward(11_000)
  await syncTodoist(page)
  expect(await storedTask(page, 'Buy soy milk')).toBeTruthy()
})

test('by keys alone, somebody new connects, chooses and syncs', async ({ page }) => {
  // Moves on from wherever the focus is, so calls must follow the tab order. It looks for a button
  // or a labelled field, and gives up after 30 presses with an error naming the target, instead of
  // circling the page forever.
  const tabTo = async (name: string | RegExp) => {
    const target = page.getByRole('button', { name }).or(page.getByLabel(name))
    for (let presses = 0; presses < 30; presses++) {
      if (await target.first().evaluate(element => element === document.activeElement)) return
      await page.keyboard.press('Tab')
    }
    throw new Error(`Tab does not lead to ${name}`)
  }
  await tabTo('Personal API token')
  await page.keyboard.type('secret-token')
  await page.keyboard.press('Enter')
  await expect(page.getByText('2 active tasks match')).toBeVisible()
  await tabTo('Sync mode')
  // The arrow key changes the focused list directly, and the count going from 2 to 4 shows that
  // the choice took effect.
  await page.keyboard.press('ArrowDown')
  await expect(page.getByText('4 active tasks match')).toBeVisible()
  await tabTo('Sync now')
  await page.keyboard.press('Enter')
  await expect(page.getByText('calendar 3 · inbox 1')).toBeVisible()
  // The focus must stay on the button after the sync, or somebody using keys would lose their
  // place.
  await expect(page.getByRole('button', { name: 'Sync now' })).toBeFocused()
})

test.describe('on a phone', () => {
  // Applies to this group only, in place of the wide viewport above. The tap below also needs a
  // context with touch turned on.
  test.use(phone)

  test('the tasks of today come into the day', async ({ page }) => {
    // The mode is left as it is, so this also shows that milk is among the tasks that come without
    // choosing all.
    await connectTodoist(page)
    await syncTodoist(page)
    await expectAccessible(page)
    await page.getByRole('navigation').getByRole('button', { name: 'Timeline' }).tap()
    await expect(card(page, taskId('milk'))).toBeVisible()
  })
})
