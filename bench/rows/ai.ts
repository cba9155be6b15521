/*
 * Scenes that time what the planner does around a question to a model. `answerAll` catches the
 * requests to the model's address and replies with fixed texts chosen by phrases in the question.
 * `ask` presses a button and ends its step when the expected text is shown. The scenes share
 * address, settings and frame limit through `asked`, and each round closes what it opened, so that
 * the next one begins from the same screen.
 */
import type { Locator } from '@playwright/test'
import { middleOf } from '../../tests/gestures'
import { times } from '../chance'
import { handled, type Planner } from '../planners'
import { longestFrameUnder, type Scene } from '../scene'
import type { Tab } from '../tab'

// What is gathered for a model, and what its answer brings. The model itself answers at once.

const daily = { days: [0, 1, 2, 3, 4, 5, 6], color: 'bg-amber-200', enabled: true }

/**
 * Replaces any settings the planner already had. The one frame covers 06:00 to 23:00 on all seven
 * days.
 */
const withAi = (planner: Planner): Planner => ({
  ...planner,
  settings: {
    'dar-adarave-ai-config': { enabled: true, provider: 'ollama', features: { frameNudge: false } },
    'dar-adarave-gtd-frames': [{ ...daily, id: 'f', label: 'Focus', start: '06:00', end: '23:00' }],
  },
})

/** Half of them name nothing that is near: these are looked for in all years. */
const tenEdits = times(10, index => ({
  action: 'complete',
  taskMatch: index % 2 ? handled.title : `No such task ${index}`,
}))

async function answerAll({ page }: Tab) {
  // Grows only with plain answers, not with JSON, so each briefing has a text unlike the one
  // before.
  let count = 0
  await page.route('http://localhost:11434/**', route => {
    // A request without a body counts as an empty question and gets a plain answer.
    const question = route.request().postData() ?? ''
    const placements = [{ taskId: 'handled', date: '2026-03-12', time: '06:00' }]
    // The transcript is looked for first: a question with both phrases gets the edits, not the
    // placements.
    const answer = () => {
      if (question.includes('voice transcript')) return JSON.stringify({ newTasks: [], edits: tenEdits })
      return question.includes('Return ONLY the JSON')
        ? JSON.stringify({ placements, unplaceable: [] })
        : `Answer ${++count}.`
    }
    const content = answer()
    // The model's port makes it another origin than the page, so the browser would withhold the
    // reply without this header.
    return route.fulfill({ json: { message: { content } }, headers: { 'Access-Control-Allow-Origin': '*' } })
  })
}

/** From the press until the answer is on the screen. Playwright's own ways of clicking and waiting would be measured along. */
async function ask(tab: Tab, name: string, button: Locator, answer: string) {
  const { x, y } = await middleOf(button)
  // The pointer is moved in a step of its own, so that what hovering sets off stays out of the
  // named one.
  await tab.step('', () => tab.page.mouse.move(x, y))
  await tab.step(name, async () => {
    // The watch starts before the click, or a quick answer could be missed. It checks at every
    // change of the page, so the text must not be there already: the step would end too early.
    const shown = tab.run(`probe.shown(${JSON.stringify(answer)})`)
    await tab.page.mouse.click(x, y)
    await shown
  })
}

const asked = {
  address: '/?layout=classic',
  change: withAi,
  prepare: answerAll,
  measures: [longestFrameUnder(50)],
}

export const briefing: Scene = {
  ...asked,
  // Takes the place of the shared `prepare`, so it has to call `answerAll` itself, and before the
  // first question. The first briefing is there before any round begins.
  async prepare(tab) {
    await answerAll(tab)
    await tab.page.getByRole('button', { name: 'Click here to see AI briefing' }).click()
    await tab.page.getByText('Answer 1.').waitFor()
  },
  async round(tab) {
    const card = tab.page.getByRole('region', { name: 'Morning Briefing' })
    // With "Answer 4." on the card the round waits for "Answer 5.". The full stop matters: without
    // it, "Answer 1" would also be found in "Answer 10".
    const [, count] = /Answer (\d+)/.exec((await card.textContent()) ?? '') ?? []
    await ask(
      tab,
      'ask for a briefing',
      card.getByRole('button', { name: 'Regenerate' }),
      `Answer ${Number(count) + 1}.`,
    )
  },
}

export const schedule: Scene = {
  ...asked,
  async round(tab) {
    // Looked up anew at each use, so it stands for whichever dialog is open. Both plans wait for
    // the same heading, so the first has to be closed before the second is asked for.
    const dialog = tab.page.getByRole('dialog')
    const plan = (name: string, button: string) =>
      ask(tab, name, dialog.getByRole('button', { name: button }), 'Proposed Schedule')
    await tab.press('', 'e')
    await plan('have tasks rescheduled', 'Reschedule Tasks')
    await tab.press('', 'Escape')
    await tab.page.getByRole('button', { name: 'Frames & Smart schedule' }).click()
    await dialog.getByRole('button', { name: 'Smart Schedule', exact: true }).click()
    await plan('have the inbox planned', 'Run Smart Schedule')
    await dialog.getByRole('button', { name: 'Cancel' }).click()
    await tab.press('', 'Escape')
  },
}

export const weekInsights: Scene = {
  ...asked,
  async round(tab) {
    await tab.page.getByRole('button', { name: 'Weekly Review' }).click()
    const dialog = tab.page.getByRole('dialog', { name: 'Weekly Review' })
    // Any number will do here, since closing the dialog removes the earlier answer.
    await ask(tab, 'ask about the week', dialog.getByRole('button', { name: /AI/ }), 'Answer')
    // After Escape, the answer would still be there.
    await dialog.getByRole('button', { name: 'Close weekly review' }).click()
  },
}

export const spokenEdits: Scene = {
  ...asked,
  async round(tab) {
    const dialog = tab.page.getByRole('dialog', { name: 'Voice Input' })
    await tab.press('', 'v')
    await dialog.waitFor()
    const text = dialog.getByRole('textbox')
    // Where the browser can listen, typing has to be chosen.
    if (!(await text.isVisible())) await dialog.getByRole('button', { name: 'Or type instead' }).click()
    await text.fill('I have watered the plants')
    // The text counts the entries of `tenEdits`, so the two have to change together. The edits are
    // left unapplied by going back, and the next round finds the task still open.
    await ask(tab, 'find what ten edits mean', dialog.getByRole('button', { name: 'Parse with AI' }), '10 edits')
    await dialog.getByRole('button', { name: 'Back' }).click()
    await tab.press('', 'Escape')
  },
}
