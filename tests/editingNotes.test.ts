/*
 * Checks that half-typed text outlasts what happens around it: another window edits, moves or
 * deletes the same task, the window closes, or it changes its width. The helpers open a second
 * window on the same storage and leave text unsaved on a card, in a form or in the daily note. A
 * test then brings about the disturbance, often types on without a new click, and polls the
 * storage until the text has arrived. Where it types on, the focus has to be kept or handed over
 * by the page itself.
 */
import type { Page } from '@playwright/test'
import { expect, openWith, readStored, test } from './fixture'
import { button, card, openClassic, storedTask, tasksToEdit, today, topDialog, yogaToday } from './tasksToEdit'

// The extra entry has the notes unfolded in the form, so the tests can type there without pressing
// "Notes & subtasks" first.
test.use({ stored: { ...tasksToEdit, 'tl-task-modal-notes': '1' }, viewport: { width: 1440, height: 900 } })
test.beforeEach(({ page }) => openClassic(page))

/**
 * Finds a notes field in a card, a form or a dialog alike. Playwright refuses to act on several
 * matches, so only one may be open at a time.
 */
const notes = (page: Page) => page.getByRole('textbox', { name: 'Notes' })
const plumber = (page: Page) => storedTask(page, 'Call the plumber')
/**
 * A day without a note gives undefined. The text is a field of the day's entry, unlike the bare
 * text in one of the tests below.
 */
const dailyNote = async (page: Page) => (await readStored(page, 'dar-adarave-daily-notes'))[today]?.text

/**
 * It has to be a page of the same context, for only then do both windows share their stored tasks.
 * Each still has a session storage of its own.
 */
async function otherWindow(page: Page) {
  const other = await page.context().newPage()
  await openClassic(other)
  return other
}

/**
 * Types without naming a field, so opening the notes has to put the focus there. The text is left
 * open and unsaved.
 */
async function typeOnCard(page: Page, text: string) {
  await card(page, 'call').getByRole('button', { name: 'Notes' }).click()
  await page.keyboard.type(text)
}

async function typeInForm(page: Page, text: string) {
  await card(page, 'call').press('Enter')
  await notes(page).pressSequentially(text)
}

async function typeDailyNote(page: Page, text: string) {
  await page.getByRole('complementary').getByRole('button', { name: 'Daily Note' }).click()
  await page.keyboard.type(text)
}

test('two windows type in the notes of one task, and both texts are there', async ({ page }) => {
  const other = await otherWindow(page)
  await typeInForm(page, 'The tap drips')
  await typeOnCard(other, 'Ask for Friday')
  await other.keyboard.press('Escape')
  // This mark tells that the notes of the other window have arrived. Saving before that would not
  // show whether the two texts are joined.
  await expect(topDialog(page).locator('[aria-expanded] .rounded-full')).toBeVisible()
  await expect(notes(page)).toHaveValue('The tap drips')
  await button(page, 'Save Changes').click()
  // The text that was stored first comes first, then a blank line, then the text of the form.
  await expect.poll(async () => (await plumber(other)).notes).toBe('Ask for Friday\n\nThe tap drips')
})

test('two windows type in one daily note, and both texts are there', async ({ page }) => {
  const other = await otherWindow(page)
  await typeDailyNote(page, 'Rain all day')
  await typeDailyNote(other, 'Anna called')
  await other.keyboard.press('Escape')
  await expect(page.locator(`[data-day-header-actions="${today}"] [data-day-note=present]`)).toBeAttached()
  await page.keyboard.press('Shift+Enter')
  await expect(topDialog(page)).toContainText(/Anna called.*Rain all day/)
  // The stored note may have line breaks between the two texts, which a dot matches only with the
  // s flag.
  await expect.poll(() => dailyNote(other)).toMatch(/Anna called.*Rain all day/s)
})

test('a window that is closed in the middle of a word has stored it', async ({ page }) => {
  const closeAfter = async (typing: (other: Page) => Promise<void>) => {
    const other = await otherWindow(page)
    await typing(other)
    // By default, close skips the page's beforeunload handlers; with this option it goes as when a
    // user closes the window. It doesn't wait for the end either, so the results are polled.
    await other.close({ runBeforeUnload: true })
  }
  await closeAfter(other => typeOnCard(other, 'The tap dri'))
  await expect.poll(() => plumber(page)).toMatchObject({ notes: 'The tap dri' })

  await closeAfter(other => typeDailyNote(other, 'Rain all d'))
  await expect.poll(() => dailyNote(page)).toContain('Rain all d')

  await closeAfter(async other => {
    await card(other, 'call').press('Enter')
    await other.getByLabel('Add subtask').pressSequentially('Find the numb')
  })
  await expect.poll(() => plumber(page)).toMatchObject({ subtasks: [{ title: 'Find the numb' }] })

  // Builds on the step before: the subtask "Find the numb" was stored without an Enter, and is now
  // itself half changed as the window closes.
  await closeAfter(async other => {
    await card(other, 'call').press('Enter')
    await button(other, 'Find the numb').dblclick()
    await other.keyboard.type('er')
  })
  await expect.poll(() => plumber(page)).toMatchObject({ subtasks: [{ title: 'Find the number' }] })
})

test('notes outlive their task when it is deleted in another window', async ({ page }) => {
  const other = await otherWindow(page)
  await typeInForm(page, 'The tap drips')
  await card(other, 'call').press('Enter')
  await button(other, 'Delete').click()
  await expect(notes(page)).toBeHidden()
  // Only the notes field has gone, the form is still there. Saving it puts the deleted task back
  // among the stored ones, with the typed text.
  await button(page, 'Save Changes').click()
  expect(await plumber(page)).toMatchObject({ notes: 'The tap drips' })
})

test('notes and a subtask on a card follow their task into the recycle bin', async ({ page }) => {
  const other = await otherWindow(page)
  const deleteElsewhere = async (id: string) => {
    await card(other, id).press('Enter')
    await button(other, 'Delete').click()
  }
  const bin = () => readStored(other, 'dar-adarave-recycle-bin')
  await typeOnCard(page, 'The tap drips')
  await deleteElsewhere('call')
  // An array has to match in its length, too, so this also says that the bin holds nothing else.
  // Below, {} stands for an entry whose content doesn't matter there.
  await expect.poll(bin).toMatchObject([{ id: 'call', notes: 'The tap drips' }])

  await card(page, 'dentist').getByRole('button', { name: 'Notes' }).click()
  await page.getByLabel('Add subtask').pressSequentially('Find the card')
  await deleteElsewhere('dentist')
  await expect.poll(bin).toMatchObject([{}, { id: 'dentist', subtasks: [{ title: 'Find the card' }] }])

  // A series leaves nothing in the bin by itself.
  await card(page, yogaToday).getByRole('button', { name: 'Notes' }).click()
  await page.keyboard.type('Bring a mat')
  await deleteElsewhere(yogaToday)
  // Deletes the whole series. Only the day with the typed notes is expected in the bin, as an
  // entry with today's date.
  await button(other, /series|^All/i).click()
  await expect.poll(bin).toMatchObject([{}, {}, { title: 'Yoga', date: today, notes: 'Bring a mat' }])
})

test('notes in a row’s dialog follow their task into the recycle bin', async ({ page }) => {
  const other = await otherWindow(page)
  // The stored value is JSON itself, hence the quotes within the quotes. In this view the task is
  // a row, and its notes open in a dialog.
  await openWith(page, { 'dar-adarave-default-view': '"sched"' }, '/?layout=classic')
  await page.locator('[data-sched-task=call]').getByRole('button', { name: /notes/i }).click()
  await notes(page).pressSequentially('The tap drips')
  await card(other, 'call').press('Enter')
  await button(other, 'Delete').click()
  await expect
    .poll(() => readStored(other, 'dar-adarave-recycle-bin'))
    .toMatchObject([{ id: 'call', notes: 'The tap drips' }])
})

test('a daily note that an older version stored as a bare text is marked, found and shown', async ({ page }) => {
  await openWith(page, { 'dar-adarave-daily-notes': JSON.stringify({ [today]: 'Hail at noon' }) }, '/?layout=classic')
  await expect(page.locator(`[data-day-header-actions="${today}"] [data-day-note=present]`)).toBeAttached()
  await page.keyboard.press('Control+k')
  await page.keyboard.type('hail')
  await page.getByRole('option', { name: 'Hail at noon' }).click()
  await expect(page.getByRole('dialog', { name: 'Daily Note' })).toContainText('Hail at noon')
})

test('a button that leaves the focus in the notes ends the form with them', async ({ page }) => {
  await page.keyboard.type('nPack')
  await notes(page).pressSequentially('Light')
  await page.getByLabel('Add subtask').pressSequentially('Maps')
  // Fires the click alone, with no pointer and no change of focus, so the field is never left. The
  // form has to collect the notes and the pending subtask by itself.
  await button(page, 'Add to Schedule').dispatchEvent('click')
  expect(await storedTask(page, 'Pack')).toMatchObject({ notes: 'Light', subtasks: [{ title: 'Maps' }] })

  // As a series it has another id.
  await card(page, 'call').press('Enter')
  await button(page, /^Repeat/).click()
  await button(page, 'Every day').click()
  await notes(page).pressSequentially('Until he comes')
  await button(page, 'Save Changes').dispatchEvent('click')
  expect((await readStored(page, 'dar-adarave-recurring-tasks')).at(-1)).toMatchObject({ notes: 'Until he comes' })

  await card(page, 'dentist').press('Enter')
  await notes(page).pressSequentially('Bring the card')
  // For a task that exists, Escape stores the notes as well, without "Save Changes".
  await page.keyboard.press('Escape')
  await expect.poll(() => storedTask(page, 'Dentist')).toMatchObject({ notes: 'Bring the card' })
})

test('a word that is put into the middle of a note stays together', async ({ page }) => {
  await page.keyboard.press('n')
  await notes(page).pressSequentially('Buy milk')
  // Four presses put the caret in front of "milk". If it jumped to the end after a letter, "oat "
  // would be torn apart.
  for (const _ of 'milk') await page.keyboard.press('ArrowLeft')
  await page.keyboard.type('oat ')
  await expect(notes(page)).toHaveValue('Buy oat milk')
})

test('what is typed into a task goes along when another window moves it, and opens nothing when it is deleted', async ({
  page,
}) => {
  const other = await otherWindow(page)
  const pressThere = async (id: string, name: string) => {
    await card(other, id).hover()
    await card(other, id).getByRole('button', { name }).click()
  }
  await typeOnCard(page, 'The tap drips')
  // The first move leads to 12 March, where the card is still in sight and typing goes on. After
  // the second, the card is hidden.
  await pressThere('call', 'Postpone')
  await expect.poll(() => plumber(page)).toMatchObject({ date: '2026-03-12' })
  await page.keyboard.type(' and now it is cold')
  await page.getByLabel('Add subtask').pressSequentially('Ask for')
  await pressThere('call', 'Postpone')
  await expect(card(page, 'call')).toBeHidden()
  // The field is gone, so these letters belong nowhere. The n among them would open a form if it
  // were taken for a command, and none of them may reach the stored notes.
  await page.keyboard.type(' new pipes')
  await expect(page.getByRole('dialog')).toBeHidden()
  expect(await plumber(page)).toMatchObject({
    notes: 'The tap drips and now it is cold',
    subtasks: [{ title: 'Ask for' }],
  })

  await card(page, 'dentist').getByRole('button', { name: 'Notes' }).click()
  await page.getByLabel('Add subtask').pressSequentially('Ask for')
  await card(other, 'dentist').press('Enter')
  await button(other, 'Delete').click()
  await expect(card(page, 'dentist')).toBeHidden()
  await page.keyboard.type(' new pills')
  await expect(page.getByRole('dialog')).toBeHidden()
  const deleted = async () => (await readStored(page, 'dar-adarave-recycle-bin'))[0]
  await expect.poll(deleted).toMatchObject({ title: 'Dentist', subtasks: [{ title: 'Ask for' }] })
})

for (const [device, sizes, options] of [
  ['a window that gets narrow', [1440, 700], {}],
  ['a tablet that is turned', [1180, 820], { isMobile: true, hasTouch: true, screen: { width: 1180, height: 820 } }],
] as const) {
  test.describe(`in ${device}`, () => {
    test.use({ viewport: { width: sizes[0], height: 900 }, ...options })
    for (const [id, title] of [
      ['call', 'Call the plumber'],
      ['report', 'Write the report #work'],
    ] as const) {
      test(`a sentence goes on in the notes of "${title}"`, async ({ page }) => {
        const { notes: former = '' } = await storedTask(page, title)
        // Index 0 is the first width and 1 the second. Only the turned tablet gets another height:
        // it goes from 1180 × 900 to 820 × 1180, while the plain window keeps 900.
        const turn = (index: 0 | 1) =>
          page.setViewportSize({ width: sizes[index], height: index && 'isMobile' in options ? 1180 : 900 })
        await card(page, id).getByRole('button', { name: 'Notes' }).click()
        if (former) await page.getByRole('button', { name: 'Edit Notes' }).press('Enter')
        await page.keyboard.type(', by bi')
        // A copy is written in the pause.
        await page.waitForTimeout(1200)
        // These two letters are newer than the copy, which ends in "by bi". Whoever restored the
        // field from the copy alone would lose them.
        await page.keyboard.type('ke')
        await turn(1)
        await expect(notes(page)).toBeFocused()
        await page.keyboard.type(' and')
        for (const index of [0, 1, 0] as const) {
          await turn(index)
          await expect(notes(page)).toBeFocused()
        }
        await page.keyboard.type(' on')
        await expect(notes(page)).toHaveValue(`${former}, by bike and on`)
        // Leaves the app for another page of the same origin. What was typed must be stored by
        // then, and the session storage can still be read there.
        await page.goto('/storage-bridge.html')
        expect(await storedTask(page, title)).toMatchObject({ notes: `${former}, by bike and on` })
        // No old copy waits for the next day.
        expect(await page.evaluate(() => Object.keys(sessionStorage))).toEqual([])
      })
    }
  })
}

test('a window that gets narrow keeps open what is half typed, wherever it stands', async ({ page }) => {
  const turn = async (width: number) => {
    await page.setViewportSize({ width, height: 900 })
    // The "Timeline" button is there only below 721 px. Waiting for it to come or go makes sure
    // that the layout has changed before the next letters are typed.
    await expect(page.getByRole('button', { name: 'Timeline', exact: true })).toBeVisible({ visible: width < 721 })
  }
  await card(page, 'call').getByRole('button', { name: 'Notes' }).click()
  await page.getByLabel('Add subtask').pressSequentially('Find the')
  for (const [width, letters] of [
    [700, ' num'],
    [1440, 'ber'],
  ] as const) {
    await turn(width)
    // There is no new click after the change of width, so the half-typed subtask has to keep both
    // its text and the focus.
    await page.keyboard.type(letters)
  }
  await page.keyboard.press('Escape')
  await expect.poll(() => plumber(page)).toMatchObject({ subtasks: [{ title: 'Find the number' }] })

  // Of the inbox, which a narrow window doesn't show.
  await page.getByRole('tab', { name: /^Inbox/ }).click()
  await card(page, 'bicycle').getByRole('button', { name: 'Notes' }).click()
  await page.getByRole('button', { name: 'Edit Notes' }).press('Enter')
  await page.keyboard.type(' on')
  await turn(700)
  await page.keyboard.type(' Monday')
  await page.keyboard.press('Escape')
  await expect.poll(() => storedTask(page, 'Repair the bicycle')).toMatchObject({ notes: /\) on Monday$/ })

  await turn(1440)
  await page.keyboard.press('u')
  await notes(page).pressSequentially('Milk ')
  await turn(700)
  await page.keyboard.type('and bread')
  await expect(notes(page)).toHaveValue('Milk and bread')
  await page.keyboard.press('Escape')
  await expect.poll(() => readStored(page, 'dar-adarave-bucket-config')).toMatchObject({ notes: 'Milk and bread' })

  await turn(1440)
  await page.keyboard.type('nBuy mi')
  await turn(700)
  await page.keyboard.type('lk')
  await expect(page.getByRole('dialog').getByLabel('Title', { exact: true })).toHaveValue('Buy milk')
})

test('a sentence goes on when another window postpones its task to a day in sight', async ({ page }) => {
  const other = await otherWindow(page)
  await typeOnCard(page, 'The tap dri')
  await page.waitForTimeout(1200)
  await page.keyboard.type('ps and')
  await card(other, 'call').hover()
  await card(other, 'call').getByRole('button', { name: 'Postpone' }).click()
  // The card now stands in the column of another day. The notes there must have the focus already,
  // for the rest of the sentence is typed without a click.
  await expect(page.locator('[data-date-column="2026-03-12"]').getByRole('textbox', { name: 'Notes' })).toBeFocused()
  await page.keyboard.type(' it is cold')
  await page.keyboard.press('Escape')
  await expect.poll(() => plumber(page)).toMatchObject({ date: '2026-03-12', notes: 'The tap drips and it is cold' })
})

test('a title that is being typed follows its task into the bin, and its last letters give no commands', async ({
  page,
}) => {
  const other = await otherWindow(page)
  await card(page, 'call').getByText('Call the plumber').dblclick()
  await page.keyboard.press('End')
  await page.keyboard.type(' agai')
  await card(other, 'call').press('Enter')
  await button(other, 'Delete').click()
  await expect(card(page, 'call')).toBeHidden()
  // This would be the last letter of "again", but the title is no longer there. It must not open a
  // form as the command n, and the bin keeps "agai".
  await page.keyboard.type('n')
  await expect
    .poll(() => readStored(page, 'dar-adarave-recycle-bin'))
    .toMatchObject([{ id: 'call', title: 'Call the plumber agai' }])
  await expect(page.getByRole('dialog')).toBeHidden()
})
