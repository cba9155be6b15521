/*
 * Measures what the planner does when only time passes: in the calendar, with the inbox open, on
 * the phone and during a focus session. The clock is moved by calls to `probe.tick`, each a step
 * of its own, so nothing has to be waited for in real time. `twoMinutes` and the measures for
 * ticks also serve the rows for goals and the dial.
 */
import { components, fewComponents, longestFrameUnder, noWrites, type Scene, wholeWork } from '../scene'
import type { Tab } from '../tab'
import { fewerThan, under } from '../table'
import { openPhoneList } from './dragging'
import { openInbox } from './navigation'

/** Every fourth tick brings a new minute. */
export const twoMinutes = (name: string) => async (tab: Tab) => {
  // Four ticks to the minute make eight for two minutes, so two of the eight figures include a new
  // minute.
  for (let tick = 0; tick < 8; tick++) await tab.step(name, () => tab.run('probe.tick()'))
}

/** What shows the time. */
export const timeComponents = { ...components, limits: [...components.limits, fewerThan(30)] }
/**
 * The limit on components leaves room for those that show the time; a tick that draws cards as
 * well would go beyond it.
 */
export const tickMeasures = [wholeWork, longestFrameUnder(50, 'full'), timeComponents]

export const idleTick: Scene = {
  address: '/?layout=classic',
  round: twoMinutes('clock tick'),
  measures: tickMeasures,
}

export const inboxTick: Scene = {
  address: '/?layout=classic',
  prepare: openInbox,
  round: twoMinutes('clock tick, inbox open'),
  measures: tickMeasures,
}

/**
 * From 09:00 to 11:00 on a fixed day.
 */
const block = { id: 'block', title: 'Write', date: '2026-03-11', startTime: '09:00', duration: 120 }

/** Only the figure is drawn. */
export const focusSecond: Scene = {
  address: '/?layout=classic',
  change: planner => ({ ...planner, tasks: [...planner.tasks, block] }),
  // The worker has to be gone before the session starts, so that the seconds come from the round's
  // own ticks.
  async prepare(tab) {
    // Its ticks come when they like.
    await tab.run('delete window.Worker')
    await tab.page.keyboard.press('f')
    await tab.page.getByRole('button', { name: 'Start Focus Session' }).click()
    await tab.page.getByRole('timer').waitFor()
  },
  // The session from `prepare` runs on through the rounds, each of which takes it eight steps
  // further.
  async round(tab) {
    for (let second = 0; second < 8; second++)
      await tab.step('a second of focus', () => tab.run('probe.tick(250, 1000)'))
  },
  measures: [{ ...wholeWork, limits: [under(20, 'slowed')] }, noWrites, fewComponents],
}

export const phoneTick: Scene = {
  address: '/?layout=classic',
  screen: 'phone',
  prepare: openPhoneList,
  round: twoMinutes('phone, clock tick'),
  measures: tickMeasures,
}
