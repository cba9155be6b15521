/*
 * Times other libraries against this project's own code, with one tab for each side. Small jobs
 * run through `timeJob` in a bundled script on a blank page, set up by `compareJobsOf`, while
 * `weekDrawn` traces the key press that fills a calendar week. Both measure at full speed first
 * and then at a fourfold slowdown in the same two tabs, and close them once the line is complete.
 * What they hand back takes a bench and answers a list of one line.
 */
import { expect } from '@playwright/test'
import { addDays } from '../../src/lib/civilDate'
import { bundle } from '../bundle'
import { freeWeek, newPlanner, storedTexts, tasksOfFullWeek } from '../planners'
import { alternate, manyRounds, tracedRounds } from '../rounds'
import { enter, pairOf, wholeWork } from '../scene'
import { type Bench, openTab, type Tab } from '../tab'
import { answersTo, fullRatioUnder, type Limit, type Line, median, ratioUnder, under } from '../table'
import type { Step } from '../trace'

// In these lines a library stands in the columns of the new planner, and this planner in those of ten years.

async function openBlank(bench: Bench, script: string): Promise<Tab> {
  const tab = await openTab(bench, {})
  // Navigation comes before the script, since a new document would drop whatever was added to the
  // old one.
  await tab.page.goto('/storage-bridge.html')
  await tab.page.addScriptTag({ content: await bundle(script) })
  return tab
}

/** Two jobs of one script in `page`. */
const compareJobsOf =
  (script: string) =>
  (name: string, jobs: [string, string], ...limits: Limit[]) =>
  async (bench: Bench) => {
    const tabs = await Promise.all(jobs.map(() => openBlank(bench, script)))
    async function timesAt(rate: number) {
      // A tab finds its job by its place in `tabs`, so both lists must keep the same order. The
      // lookup is by tab and not by job, which lets `bareLayout` name the same job twice.
      const round = (tab: Tab) => tab.slowed(rate, () => tab.run<number>(`timeJob('${jobs[tabs.indexOf(tab)]}')`))
      const answersOf = (times: number[][]) => answersTo(limits, pairOf(times, median), rate)
      return pairOf(await alternate(bench, tabs, { rate, round, answersOf }), median)
    }
    // The two awaits run in the order they are written, so no slowed round overlaps with one at
    // full speed.
    const line: Line = { name, full: await timesAt(1), slowed: await timesAt(4), limits }
    await Promise.all(tabs.map(tab => tab.close()))
    return [line]
  }

const compareJobs = compareJobsOf('jobs')

/** How much the browser's "four times" really slows a page on this machine. */
export const bareLayout = compareJobs('for reference, 100 layouts of a bare page', ['layout', 'layout'])
export const parser = compareJobs('6,000 sentences: chrono-node, ours', ['chrono', 'parser'], ratioUnder(0.5))
export const seriesWeek = compareJobs('a week of 60 series: rrule, ours', ['rrule', 'series'], ratioUnder(0.01))
export const calendarRead = compareJobsOf('calendars')(
  '5,000 calendar events: ical.js, ours',
  ['icalJs', 'ours'],
  ratioUnder(0.25),
)
export const searchAlone = compareJobs('one search', ['searchNew', 'searchTenYears'], under(16, 'full'))

/** A key press leads from an empty week to the full one. */
export const weekDrawn = (count: number, share: number) => async (bench: Bench) => {
  const tasks = tasksOfFullWeek(count)
  // Seven days before the full week, so that one press of the right arrow lands exactly on it.
  const weekBefore = addDays(freeWeek, -7)
  const theirs = await openBlank(bench, 'otherCalendar')
  await theirs.run(`showWeek('${weekBefore}', ${JSON.stringify(tasks)})`)
  const planner = newPlanner()
  // Without recurring tasks, no occurrence of a series can join the blocks that `round` counts.
  // The planner's own tasks stay, so that count holds only while none of them falls in `freeWeek`.
  const ours = await openTab(
    bench,
    storedTexts({ ...planner, tasks: [...planner.tasks, ...tasks], recurringTasks: [] }),
  )
  await enter(ours, { address: `/?layout=classic&view=week&date=${weekBefore}` })

  const limits = [fullRatioUnder(share)]
  async function round(tab: Tab) {
    // One selector serves both pages: the half that a page doesn't know adds nothing to the count.
    const blocks = tab.page.locator('[data-week-col] [data-task-id], .week-event')
    await tab.press('week', 'ArrowRight')
    // This compares a number read once and doesn't retry, so all blocks must be in the page by the
    // time `press` resolves.
    expect(await blocks.count()).toBe(count)
    // Back to the empty week, or the next round would press its way past the full one.
    await tab.press('', 'ArrowLeft')
  }
  async function timesAt(rate: number) {
    const answersOf = (results: Step[][][]) => answersTo(limits, pairOf(results, wholeWork.of), rate)
    return pairOf(await tracedRounds(bench, [theirs, ours], { rate, round, answersOf, most: manyRounds }), wholeWork.of)
  }
  const name = `a week of ${count} events: FullCalendar, ours`
  const line: Line = { name, full: await timesAt(1), slowed: await timesAt(4), limits }
  await Promise.all([theirs.close(), ours.close()])
  return [line]
}
