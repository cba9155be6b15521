/*
 * Sets up pictures of the planner's AI features, with a local server in place of the model. The
 * helpers build on one another: openDay starts the server, fixes the clock and loads the stored
 * plan, openInbox and openReschedule go on from there, and openSchedule goes on from openInbox.
 * Each scene picks the answer that the model gives, such as text, JSON, an error status or
 * 'silence', and then presses its way to the state to be shown. Waiting for a text or button at
 * the end keeps a picture from being taken too early.
 */
import type { Page } from '@playwright/test'
import { type AiAnswer, startAiServer } from '../aiServer'
import { expect, longDone, openWith } from '../fixture'
import { fullPlan } from '../fullPlan'
import { openTab } from '../gestures'
import type { Scene } from '../takePictures'

/**
 * A page without a fixed viewport counts as 0 wide and so as a phone. A width of 720 is a phone,
 * 721 is not.
 */
const isPhone = (page: Page) => (page.viewportSize()?.width ?? 0) < 721

const today = '2026-03-11'
const long = 'Everything that needs a quiet house, a clear head and the door of the study closed'
/**
 * The label is also the id, and the model's answers below name a frame by it in frameLabel.
 */
const frame = (label: string, start: string, end: string, color: string) => ({
  id: label,
  label,
  start,
  end,
  color: `bg-${color}-200`,
  days: [0, 1, 2, 3, 4, 5, 6],
  enabled: true,
})
/**
 * The title serves as id, so the taskId values in the answers below must repeat a title to the
 * letter, tags included. Since fields come last, they can replace a default: the fence gets 600
 * minutes instead of 30.
 */
const task = (title: string, fields = {}) => ({ id: title, title, duration: 30, color: 'bg-teal-500', ...fields })

const withAi = {
  ...fullPlan,
  ...longDone,
  gettingStartedDismissed: 'true',
  'dar-adarave-ai-config': JSON.stringify({ enabled: true, provider: 'openai', apiKey: 'k3y', model: 'gpt-6-luna' }),
  'dar-adarave-tasks': JSON.stringify([
    task('Answer the tax office', { date: '2026-03-09', startTime: '10:00' }),
    task(long, { date: today, startTime: '08:00' }),
    task('Call the plumber', { date: today, startTime: '14:00' }),
  ]),
  'dar-adarave-unscheduled': JSON.stringify([
    task('Write the report #work', { duration: 60 }),
    task(`${long} #home`),
    task('Read https://example.org/handbook'),
    task('Paint the fence', { duration: 600 }),
  ]),
  'dar-adarave-gtd-frames': JSON.stringify([
    frame('Deep work', '09:00', '12:30', 'amber'),
    frame('Calls', '16:00', '18:00', 'green'),
  ]),
}

const briefing =
  "You've got a calm Wednesday with three tasks and about an hour and a half of committed time. The tax office is still waiting for an answer from Monday, so that may be the best place to begin. Four things sit in your inbox, and the late morning has room for one of them. Enjoy the quiet hours!"

/**
 * Names all four unscheduled tasks: three get a place and the fence, at 600 minutes, gets none.
 * The count of placements shows up again in the button 'Apply 3 Tasks', so a change here must be
 * made there too. The last placement has no reasoning, which shows the list with and without one.
 */
const proposal = JSON.stringify({
  placements: [
    {
      taskId: 'Write the report #work',
      date: today,
      time: '10:00',
      frameLabel: 'Deep work',
      reasoning: 'High energy suits it.',
    },
    {
      taskId: `${long} #home`,
      date: '2026-03-12',
      time: '09:00',
      frameLabel: 'Deep work',
      reasoning: `${long}, which is why the morning suits it best.`,
    },
    { taskId: 'Read https://example.org/handbook', date: '2026-03-13', time: '16:00', frameLabel: 'Calls' },
  ],
  unplaceable: [{ taskId: 'Paint the fence', reason: 'It is longer than every free slot.' }],
})
/**
 * Moves the one stored task that is dated before today, from 9 to 12 March, hence 'Apply 1 Task'
 * in the last scene.
 */
const moved = JSON.stringify({
  placements: [
    {
      taskId: 'Answer the tax office',
      date: '2026-03-12',
      time: '09:00',
      frameLabel: 'Deep work',
      reasoning: 'It has waited longest.',
    },
  ],
  unplaceable: [],
})
const nudge = JSON.stringify({ taskId: 'Write the report #work', reason: 'It needs the energy that this frame has.' })

/** Opens the day, with a model that answers all questions so. */
async function openDay(page: Page, answer: AiAnswer, hour = '09:30') {
  // The server, its answer and the clock are ready before openWith loads the planner, so that
  // questions asked during loading get the right answer too.
  const ai = await startAiServer(page.context())
  page.on('close', () => ai.close())
  // Questions whose system prompt contains 'task-matching' get the nudge even in scenes where the
  // model fails or keeps silent.
  ai.state.answer = ({ system }) => (system.includes('task-matching') ? nudge : answer)
  // The default 09:30 lies within the frame 'Deep work', from 09:00 to 12:30, while 19:30 in the
  // evening scene lies after both frames.
  await page.clock.setSystemTime(`${today}T${hour}:00+01:00`)
  await openWith(page, withAi, '/?layout=classic')
}

/**
 * A click on a locator with several matches would throw, so the first one is taken.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click()

async function openInbox(page: Page, answer: AiAnswer) {
  await openDay(page, answer)
  if (isPhone(page)) await openTab(page, 'Inbox')
  else await page.getByRole('tab', { name: 'Inbox' }).click()
}

async function openSchedule(page: Page, answer: AiAnswer) {
  await openInbox(page, answer)
  // The button's title may come with or without 'AI' and in any case, but the anchors rule out
  // longer titles.
  await page.getByTitle(/^(AI )?smart schedule$/i).click()
  await expect(page.getByRole('button', { name: 'Run Smart Schedule' })).toBeVisible()
}

async function openReschedule(page: Page, answer: AiAnswer) {
  await openDay(page, answer)
  await press(page, 'Reschedule tasks')
  await expect(page.getByRole('dialog')).toBeVisible()
}

export const scenes: Scene[] = [
  { name: 'offered', open: page => openDay(page, briefing) },
  {
    name: 'briefing written',
    async open(page) {
      // Nothing is awaited after the press, since this scene is about the time before a briefing
      // appears.
      await openDay(page, 'silence')
      await press(page, 'Click here to see AI briefing')
    },
  },
  {
    name: 'briefing',
    async open(page) {
      await openDay(page, briefing)
      await press(page, 'Click here to see AI briefing')
      await expect(page.getByText('Enjoy the quiet hours!')).toBeVisible()
    },
  },
  {
    name: 'briefing failed',
    async open(page) {
      await openDay(page, { status: 401, message: 'Incorrect API key provided.' })
      await press(page, 'Click here to see AI briefing')
      await expect(page.getByText('Incorrect API key')).toBeVisible()
    },
  },
  {
    name: 'evening',
    async open(page) {
      await openDay(page, briefing, '19:30')
      await press(page, 'Click here for evening reflection')
      await expect(page.getByText('Enjoy the quiet hours!')).toBeVisible()
    },
  },
  { name: 'inbox', open: page => openInbox(page, proposal) },
  { name: 'smart schedule', open: page => openSchedule(page, proposal) },
  {
    name: 'smart schedule failed',
    async open(page) {
      // Prose instead of the JSON that the other schedule scenes send, which leads to the awaited
      // alert.
      await openSchedule(page, 'Sorry, there is nothing that I could do about it.')
      await press(page, 'Run Smart Schedule')
      await expect(page.getByRole('alert')).toBeVisible()
    },
  },
  {
    name: 'smart schedule running',
    async open(page) {
      await openSchedule(page, 'silence')
      await press(page, 'Run Smart Schedule')
    },
  },
  {
    name: 'proposal',
    async open(page) {
      await openSchedule(page, proposal)
      await press(page, 'Run Smart Schedule')
      await expect(page.getByRole('button', { name: 'Apply 3 Tasks' })).toBeVisible()
    },
  },
  { name: 'reschedule', open: page => openReschedule(page, moved) },
  {
    name: 'rescheduled',
    async open(page) {
      await openReschedule(page, moved)
      // Names match regardless of case, so the search stays within the dialog: the button that
      // opened it, 'Reschedule tasks', would match as well.
      await page.getByRole('dialog').getByRole('button', { name: 'Reschedule Tasks' }).click()
      await expect(page.getByRole('button', { name: 'Apply 1 Task' })).toBeVisible()
    },
  },
]
