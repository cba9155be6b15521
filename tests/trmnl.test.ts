import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, expectAccessible, guest, readStored, test } from './fixture'
import { press } from './gestures'

const call = { id: 'call', title: 'Call the bank', date: '2026-03-11', startTime: '14:00', duration: 30 }
test.use({ stored: { ...guest, welcomeDismissed: 'true', 'dar-adarave-tasks': JSON.stringify([call]) } })

test('an e-ink display is told of the day, and of what has changed', async ({ page }) => {
  const told: { login?: string; titles: string[] }[] = []
  const display = createServer(async (request, response) => {
    const body = JSON.parse((await request.setEncoding('utf8').toArray()).join(''))
    const titles = body.merge_variables.schedule.map(({ title }: { title: string }) => title)
    told.push({ login: request.headers.authorization, titles })
    response.end('{}')
  }).listen(0, '127.0.0.1')
  await once(display, 'listening')

  await page.goto('/?layout=classic')
  await press(page, 'Settings')
  await page.getByRole('dialog').getByRole('button', { name: 'TRMNL Dashboard' }).press('Enter')
  await page.getByLabel('Webhook URL').fill(`http://127.0.0.1:${(display.address() as AddressInfo).port}/hook`)
  await page.getByLabel('API Key').fill('s3cret')
  await expect(page.getByRole('button', { name: 'Enable Sync' })).toBeEnabled()
  await press(page, 'Enable Sync')
  await expect(page.getByText('Data sent to TRMNL')).toBeVisible()
  expect(told).toEqual([{ login: 'Bearer s3cret', titles: ['Call the bank'] }])
  expect(JSON.stringify(await readStored(page, 'dar-adarave-trmnl-config'))).not.toContain('s3cret')
  await expectAccessible(page)
  await page.screenshot({ path: 'test-results/trmnl.png' })

  await page.reload()
  await page.clock.fastForward(16 * 60_000)
  await expect.poll(() => told.length).toBe(2)
  display.close()
})
