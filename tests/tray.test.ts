import type { BrowserContext, Page } from '@playwright/test'
import { expect, expectAccessible, guest, test } from './fixture'

/** Joins the pages of a browser as the desktop shell joins its windows. */
function joinWindows() {
  type Listener = (value: unknown) => void
  const channel = new BroadcastChannel('shell')
  const listeners: Record<string, Set<Listener>> = {}
  const raise = (name: string, value: unknown) => {
    for (const listener of listeners[name] ?? []) listener(value)
  }
  const subscribe = (name: string) => (listener: Listener) => {
    listeners[name] ??= new Set()
    listeners[name].add(listener)
    return () => listeners[name]?.delete(listener)
  }
  channel.onmessage = ({ data: { name, value, id } }) => {
    raise(name, value)
    if (id && listeners[name]?.size) channel.postMessage({ name: 'onActionApplied', value: id })
  }
  const events = ['onBackgroundAction', 'onActionSent', 'onActionApplied', 'onTrayNavigate', 'onCurrentTask']
  Object.assign(window, {
    DesktopShellBridge: {
      isDesktopShell: true,
      ...Object.fromEntries(events.map(name => [name, subscribe(name)])),
      backgroundAction(value: object) {
        const id = crypto.randomUUID()
        raise('onActionSent', id)
        channel.postMessage({ name: 'onBackgroundAction', value, id })
      },
      openMainAt: (value: object) => channel.postMessage({ name: 'onTrayNavigate', value }),
      pushCurrentTask: (value: object) => channel.postMessage({ name: 'onCurrentTask', value }),
    },
  })
}

const task = (id: string, fields: object) => ({ id, title: id, duration: 60, color: 'bg-blue-500', ...fields })

test.use({
  viewport: { width: 1300, height: 900 },
  stored: {
    ...guest,
    'dar-adarave-tasks': JSON.stringify([
      task('taxes', { date: '2026-03-09', startTime: '10:00' }),
      task('meeting', { date: '2026-03-11', startTime: '09:00' }),
      task('dentist', { date: '2026-03-11', startTime: '16:00' }),
    ]),
  },
})

async function openTray(context: BrowserContext): Promise<Page> {
  const tray = await context.newPage()
  await tray.setViewportSize({ width: 380, height: 640 })
  await tray.goto('/?tray')
  await expect(tray.getByText('taxes')).toBeVisible()
  return tray
}

const row = (page: Page, title: string) => page.getByRole('listitem').filter({ hasText: title })

test('what is done in one window stands in the other', async ({ context }) => {
  await context.addInitScript(joinWindows)
  const tray = await openTray(context)
  await expectAccessible(tray)
  const main = await context.newPage()
  await main.goto('/?layout=classic')
  await expect(tray.getByRole('button', { name: 'Now: meeting' })).toBeVisible()

  await row(tray, 'taxes').getByRole('button', { name: 'To Inbox' }).click()
  await expect(row(tray, 'taxes')).toHaveCount(0)
  await expect(main.getByRole('tab', { name: 'Inbox' })).toHaveText('Inbox1')

  await main.locator('[data-task-id=dentist]').getByRole('button', { name: 'Mark complete' }).click()
  await expect(row(tray, 'dentist')).toHaveClass(/opacity-50/)

  await main.getByRole('button', { name: 'Next', exact: true }).click()
  await tray.getByRole('button', { name: 'meeting', exact: true }).click()
  await expect(main.locator('[data-day-header="2026-03-11"]')).toBeVisible()
})

test('a thought survives a main window that was closed, and arrives once', async ({ context }) => {
  await context.addInitScript(joinWindows)
  const tray = await openTray(context)
  const field = tray.getByRole('textbox', { name: 'Add to Inbox' })
  await field.fill('Call Ann')
  await field.press('Enter')
  await tray.clock.runFor(3500)
  await expect(tray.getByRole('alert')).toContainText('was not saved')

  const main = await context.newPage()
  await main.goto('/?layout=classic')
  const count = main.getByRole('tab', { name: 'Inbox' })
  await expect(count).toHaveText('Inbox')
  await field.fill('Buy milk')
  await field.press('Enter')
  await expect(count).toHaveText('Inbox2')
  await field.fill('Water the roses')
  await field.press('Enter')
  await expect(count).toHaveText('Inbox3')
})
