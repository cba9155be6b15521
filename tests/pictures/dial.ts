/*
 * Opens the day dial over made-up plans and lists the states to picture, along with the screens to
 * picture them on. A scene stores its plan under the planner's keys, openDial answers the weather
 * requests itself and opens the page, and an optional step then presses a key or a button. Running
 * the page's clock forward comes last, so that what hangs on timers has settled. The summer scene
 * goes its own way, as it needs another date and a longer wait.
 */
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

/**
 * The title doubles as the id, so titles within one plan have to differ. A start of null makes an
 * all-day block, and fields is spread last, so it can replace whatever was derived: the
 * unscheduled tasks of summerDay use that to set isAllDay back to false.
 */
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

/**
 * Covers the awkward cases of a day: the night train starts at 23:00 the evening before and runs
 * 300 minutes, to 04:00, the call from 09:30 to 10:15 lies within the chapter from 08:30 to 10:30,
 * and one title is very long. Market, on the 12th, gives the tomorrow scene something to show.
 */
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

/** The picture in the README. */
const summerDay = {
  'dar-adarave-use-24h-clock': 'true',
  'dar-adarave-tasks': JSON.stringify(
    [
      block('Breakfast on the balcony', '07:30', 45, 'amber', { completed: true }),
      block('Write chapter four', '08:45', 150, 'indigo', { completed: true }),
      block('Call with the editor', '11:30', 45, 'pink', { completed: true }),
      block('Lunch with Ana', '12:45', 60, 'green', { completed: true }),
      block('Draw the garden gate', '14:15', 120, 'teal'),
      block('Read the proofs', '15:15', 90, 'purple'),
      block('Swim in the lake', '17:15', 60, 'blue'),
      block('Cook for friends', '19:00', 150, 'orange'),
      block('Letters', '22:00', 45, 'red'),
    ].map(task => ({ ...task, date: '2026-06-24' })),
  ),
  'dar-adarave-unscheduled': JSON.stringify(
    ['Paint', 'Stamps', 'A book for Tom'].map(title => ({
      ...block(title, null, 30, 'blue'),
      date: null,
      isAllDay: false,
    })),
  ),
  'dar-adarave-gtd-frames': JSON.stringify([
    { id: 'deep', label: 'Deep work', start: '08:30', end: '12:30', days: [3], color: 'bg-amber-200', enabled: true },
  ]),
  'dar-adarave-routines-enabled': 'true',
  'dar-adarave-routines-date': '2026-06-24',
  'dar-adarave-today-routines': JSON.stringify([
    { id: 'stretch', name: 'Stretch', bucket: 'everyday', startTime: '07:00', duration: 20 },
    { id: 'walk', name: 'Walk the dog', bucket: 'everyday', startTime: '18:20', duration: 35 },
    { id: 'water', name: 'Water the plants', bucket: 'everyday', startTime: '21:00', duration: 30 },
  ]),
  'dar-adarave-routine-completions': JSON.stringify({ stretch: '2026-06-24' }),
  'dar-adarave-day-windows': JSON.stringify({ defaults: { start: '06:45', stop: '23:00' } }),
  'dar-adarave-focus-log': JSON.stringify({
    '2026-06-24': {
      spans: [
        { start: 530, end: 610 },
        { start: 625, end: 670 },
      ],
    },
  }),
  'dar-adarave-dial-complications': JSON.stringify(['inbox', 'done', null, null]),
}

const hours = Array.from({ length: 24 }, (_, hour) => hour)

const march = { date: '2026-03-11', meanTemp: 6, rainFrom: 15 }
const june = { date: '2026-06-24', meanTemp: 19, rainFrom: 2 }

async function openDial(page: Page, stored: Record<string, string>, { date, meanTemp, rainFrom }: typeof march) {
  // Both routes have to stand before openWith, or the page could send its weather requests to the
  // real service.
  await page.route('**/v1/search*', route => route.fulfill({ json: { results: [{ latitude: 53.5, longitude: 10 }] } }))
  // The cosine puts the coldest hour at 03:00 and the warmest at 15:00, 5 degrees either side of
  // the mean: 1 and 11 for March. Rain lasts three hours from rainFrom, so 15 to 17 in March, and
  // the UV index falls by one an hour either side of 8 at 13:00, held at 0 where it would go
  // negative.
  const hourly = {
    time: hours.map(hour => `${date}T${String(hour).padStart(2, '0')}:00`),
    temperature_2m: hours.map(hour => Math.round(meanTemp - 5 * Math.cos(((hour - 3) / 12) * Math.PI))),
    weather_code: hours.map(hour => (hour >= rainFrom && hour < rainFrom + 3 ? 61 : 2)),
    uv_index: hours.map(hour => Math.max(0, 8 - Math.abs(hour - 13))),
  }
  const daily = { time: [date], weather_code: [2], temperature_2m_max: [11], temperature_2m_min: [1] }
  await page.route('**/v1/forecast*', route =>
    route.fulfill({ json: { current: { temperature_2m: 8, weather_code: 2 }, daily, hourly } }),
  )
  const weather = { 'dar-adarave-weather-enabled': 'true', 'dar-adarave-weather-zip': 'Hamburg' }
  // stored is spread last, so a scene can override the weather settings.
  await openWith(page, { ...weather, 'dar-adarave-weather-temp-unit': 'celsius', ...stored }, '/?layout=classic&dial')
  await expect(page.getByRole('dialog', { name: 'Day Dial' })).toBeVisible()
}

const scene = (name: string, stored: Record<string, string>, step?: (page: Page) => Promise<unknown>): Scene => ({
  name,
  async open(page) {
    await openDial(page, stored, march)
    await step?.(page)
    // The sky follows the answer of the weather service.
    await page.clock.runFor(2000)
  },
})

export const scenes: Scene[] = [
  {
    name: 'summer',
    async open(page) {
      // Set before the page opens, so that it loads on the day the summer tasks are dated.
      await page.clock.setSystemTime('2026-06-24T14:40:00+02:00')
      await openDial(page, summerDay, june)
      // Its buttons go when nobody moves.
      await page.clock.runFor(8000)
    },
  },
  scene('full', fullDay),
  scene('yesterday', fullDay, page => page.keyboard.press('ArrowLeft')),
  scene('tomorrow', fullDay, page => page.keyboard.press('ArrowRight')),
  scene('layers', fullDay, page => page.keyboard.press('l')),
  {
    ...scene('corner', fullDay, page => page.getByRole('button', { name: /^Done/ }).dispatchEvent('click')),
    // Leaves out the phone both upright and on its side, where the width is the upright height.
    fits: width => width !== phone.viewport.width && width !== phone.viewport.height,
  },
  scene('empty', {}),
]
