/*
 * Pictures routines, habits and the bucket list, each once empty and once full, plus a habit's
 * form and an item's menu. The function opened makes the opener for a scene: it loads the planner
 * with the features switched on and then presses the key that leads to the wanted view. Scenes
 * that go further call such an opener first and then click on.
 */
import type { Page } from '@playwright/test'
import { longDone, openWith } from '../fixture'
import type { Scene } from '../takePictures'

const long = 'Write to the housing association about the heating, the bicycle shed and the light on the stairs'
const everyDay = [0, 1, 2, 3, 4, 5, 6]
const routine = (name: string) => ({ id: name, name })
/**
 * The name is the id too. Whatever is in more replaces the defaults: Coffee becomes a 'limit'
 * instead of 'doMore', and the habit with the long name has three scheduled days instead of seven.
 */
const habit = (name: string, icon: string, color: string, target: number, more: object = {}) => ({
  id: name,
  name,
  icon,
  color,
  target,
  type: 'doMore',
  scheduledDays: everyDay,
  ...more,
})
/**
 * Every idea names its bucket, so b1 holds three of them, one completed, and b2 holds one.
 */
const idea = (title: string, bucketId: string, more: object = {}) => ({
  id: title,
  title,
  bucketId,
  duration: 30,
  color: 'bg-blue-500',
  ...more,
})

const switchedOn = { 'dar-adarave-routines-enabled': 'true', 'dar-adarave-habits-enabled': 'true' }
/**
 * Storage holds strings, so each value is written as JSON here, once and in one place. The entries
 * above can stay plain objects, and a new one must not be encoded beforehand.
 */
const full = Object.fromEntries(
  Object.entries({
    'dar-adarave-routine-definitions': {
      everyday: [routine('Stretch'), routine('Read'), routine(long)],
      wednesday: [routine('Swim')],
      sunday: [routine('Call Grandma')],
    },
    'dar-adarave-today-routines': [
      { ...routine('Stretch'), bucket: 'everyday', startTime: '07:00', isAllDay: false, duration: 15 },
      { ...routine('Swim'), bucket: 'wednesday', startTime: null, isAllDay: true, duration: 15 },
    ],
    'dar-adarave-habits': [
      habit('Water', 'Droplets', 'blue', 8, { unit: 'glasses' }),
      habit('Coffee', 'Coffee', 'orange', 2, { type: 'limit', unit: 'cups' }),
      habit(long, 'BookOpen', 'purple', 1, { scheduledDays: [1, 3, 5] }),
      habit('Piano', 'Zap', 'pink', 1, { archived: true }),
    ],
    'dar-adarave-unscheduled': [
      idea('Sail to the islands', 'b1'),
      idea(long, 'b1', { notes: 'By train' }),
      idea('See the northern lights', 'b1', { completed: true }),
      idea('Learn to juggle', 'b2'),
    ],
    'dar-adarave-bucket-config': { notes: 'Only what makes us **happy**.' },
  }).map(([key, value]) => [key, JSON.stringify(value)]),
)

/** By its key, which leads to a dialog or to a page of the phone's settings. */
const opened = (key: string, stored: Record<string, string>) => async (page: Page) => {
  // The scene's own data comes last and could replace any of the defaults before it.
  await openWith(
    page,
    { ...longDone, ...switchedOn, 'dar-adarave-routines-date': '2026-03-11', ...stored },
    '/?layout=classic',
  )
  // A key press doesn't wait for anything by itself. Sent before the planner is up, it would be
  // lost, so a button of the finished page is awaited first.
  await page
    .getByRole('button', { name: /Search/ })
    .first()
    .waitFor()
  await page.keyboard.press(key)
  // One pattern serves all three keys and both layouts, dialog or settings page. A view may
  // contain several of these texts, and last picks one of them, as waiting on many would throw.
  await page
    .getByText(/What’s in today|Habit Tracking|Manage Habits|Someday \/|Every Day/)
    .last()
    .waitFor()
}

const dayScenes: Scene[] = [
  { name: 'routines, empty', open: opened('r', {}) },
  { name: 'routines, full', open: opened('r', full) },
  { name: 'habits, empty', open: opened('h', {}) },
  { name: 'habits, full', open: opened('h', full) },
  {
    name: 'habit form',
    async open(page) {
      // The first call builds the opener and the second runs it on this page.
      await opened('h', full)(page)
      await page.getByRole('button', { name: 'Edit: Water' }).click()
    },
  },
  { name: 'bucket list, empty', open: opened('u', {}) },
  { name: 'bucket list, full', open: opened('u', full) },
  {
    name: 'bucket list, menu',
    async open(page) {
      await opened('u', full)(page)
      await page.getByRole('button', { name: 'Show actions: Sail' }).click()
    },
  },
]

export const scenes = [...dayScenes]
