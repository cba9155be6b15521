import type { Page } from '@playwright/test'
import { expect, openWith, phone } from '../fixture'
import type { Scene } from '../takePictures'

export const screens = [
  phone,
  { ...phone, viewport: { width: 844, height: 390 } },
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 }, isMobile: false, hasTouch: false },
  { viewport: { width: 1920, height: 1080 }, isMobile: false, hasTouch: false },
]

const block = (id: string, startTime: string | null, duration: number, color: string, fields = {}) => ({
  id,
  title: id,
  date: '2026-03-11',
  startTime,
  duration,
  color: `bg-${color}-500`,
  isAllDay: startTime === null,
  ...fields,
})

const fullDay = {
  'dar-adarave-tasks': JSON.stringify([
    block('Night train', '23:00', 300, 'slate', { date: '2026-03-10' }),
    block('Breakfast and paper', '07:00', 45, 'amber', { completed: true }),
    block('Write chapter one', '08:30', 120, 'purple'),
    block('Call with the editor', '09:30', 45, 'blue'),
    block('Lunch with Ana', '12:30', 60, 'green'),
    block('Go through the drawings of the roof with everybody who wants to see them', '14:00', 90, 'teal'),
    block('Groceries', '16:00', 45, 'orange'),
    block('Interval training', '18:00', 60, 'red'),
    block('Reading', '21:30', 60, 'indigo'),
    block('Birthday of Mum', null, 0, 'pink'),
    block('Market', '08:00', 90, 'green', { date: '2026-03-12' }),
  ]),
  'dar-adarave-gtd-frames': JSON.stringify([
    { id: 'deep', label: 'Deep work', start: '08:00', end: '12:00', days: [3], color: 'bg-amber-200', enabled: true },
  ]),
  'dar-adarave-dial-complications': JSON.stringify(['inbox', 'done', 'deadlines', null]),
}

const hours = Array.from({ length: 24 }, (_, hour) => hour)

async function openDial(page: Page, stored: Record<string, string>) {
  await page.route('**/v1/search*', route => route.fulfill({ json: { results: [{ latitude: 53.5, longitude: 10 }] } }))
  const hourly = {
    time: hours.map(hour => `2026-03-11T${String(hour).padStart(2, '0')}:00`),
    temperature_2m: hours.map(hour => Math.round(6 - 5 * Math.cos(((hour - 3) / 12) * Math.PI))),
    weather_code: hours.map(hour => (hour > 14 && hour < 18 ? 61 : 2)),
    uv_index: hours.map(hour => Math.max(0, 3 - Math.abs(hour - 12))),
  }
  const daily = { time: ['2026-03-11'], weather_code: [2], temperature_2m_max: [11], temperature_2m_min: [1] }
  await page.route('**/v1/forecast*', route =>
    route.fulfill({ json: { current: { temperature_2m: 8, weather_code: 2 }, daily, hourly } }),
  )
  const weather = { 'dar-adarave-weather-enabled': 'true', 'dar-adarave-weather-zip': 'Hamburg' }
  await openWith(page, { ...weather, 'dar-adarave-weather-temp-unit': 'celsius', ...stored }, '/?layout=classic&dial')
  await expect(page.getByRole('dialog', { name: 'Day Dial' })).toBeVisible()
}

const scene = (name: string, stored: Record<string, string>, step?: (page: Page) => Promise<unknown>): Scene => ({
  name,
  async open(page) {
    await openDial(page, stored)
    await step?.(page)
    // The sky follows the answer of the weather service.
    await page.clock.runFor(2000)
  },
})

export const scenes: Scene[] = [
  scene('full', fullDay),
  scene('yesterday', fullDay, page => page.keyboard.press('ArrowLeft')),
  scene('tomorrow', fullDay, page => page.keyboard.press('ArrowRight')),
  scene('layers', fullDay, page => page.keyboard.press('l')),
  scene('corner', fullDay, page => page.getByRole('button', { name: /^Done/ }).dispatchEvent('click')),
  scene('empty', {}),
]
