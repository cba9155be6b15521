import { expect, test, wholeBrowser } from './fixture'
import { visitOtherWindow } from './gestures'
import { card, openClassic, storedTask, tasksToEdit } from './tasksToEdit'

test.use({ ...wholeBrowser, stored: tasksToEdit, viewport: { width: 1440, height: 900 } })

test('half a subtask and half a title go on after a look into another window', async ({ page }) => {
  const lookUpAndType = async (words: string) => {
    await visitOtherWindow(page)
    await page.keyboard.type(words)
    await page.keyboard.press('Enter')
  }
  await openClassic(page)
  await card(page, 'dentist').getByRole('button', { name: 'Notes' }).click()
  await page.getByLabel('Add subtask').pressSequentially('Ask Ann for the ')
  await lookUpAndType('number')
  await expect
    .poll(() => storedTask(page, 'Dentist'))
    .toMatchObject({ subtasks: [{ title: 'Ask Ann for the number' }] })

  await page.getByRole('button', { name: 'Ask Ann for the number', exact: true }).dblclick()
  await page.keyboard.type(' and ')
  await lookUpAndType('the street')
  const whole = 'Ask Ann for the number and the street'
  await expect.poll(() => storedTask(page, 'Dentist')).toMatchObject({ subtasks: [{ title: whole }] })

  await page.keyboard.press('Escape')
  await card(page, 'dentist').getByText('Dentist').dblclick()
  await page.keyboard.type(' in ')
  await lookUpAndType('Baker Street')
  await expect.poll(() => storedTask(page, 'Dentist in Baker Street')).toMatchObject({ id: 'dentist' })
})

test('half a subtask that is finished in another window stays as it is there', async ({ page }) => {
  await openClassic(page)
  await card(page, 'dentist').getByRole('button', { name: 'Notes' }).click()
  await page.getByLabel('Add subtask').pressSequentially('Ask Ann ')
  await visitOtherWindow(page, async other => {
    await other.goto('/storage-bridge.html')
    await other.evaluate(key => {
      localStorage[key] = localStorage[key].replace('"Ask Ann"', '"Ask Ann for the number"')
    }, 'dar-adarave-tasks')
    await expect(page.getByText('Ask Ann for the number')).toBeVisible()
  })
  await page.keyboard.type('Buy stamps')
  await page.keyboard.press('Enter')
  await expect
    .poll(() => storedTask(page, 'Dentist'))
    .toMatchObject({ subtasks: [{ title: 'Ask Ann for the number' }, { title: 'Buy stamps' }] })
})
