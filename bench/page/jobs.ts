/*
 * Offers jobs that time a bare layout, two parsers of typed dates, two expanders of series, and
 * the search in a small and a large planner. Sentences, rules and planners are made once at load,
 * so the jobs do not time their making. The two expanders must find equally many days before
 * anything is offered.
 */
import { casual } from 'chrono-node/en'
import { RRule } from 'rrule'
import { searchEverything } from '../../src/editing/search/searchEverything'
import { addDays } from '../../src/lib/civilDate'
import type { RecurrenceRule } from '../../src/tasks'
import { parseNaturalLanguageSpans } from '../../src/tasks/quickEntry/parser'
import { expandRecurrence } from '../../src/tasks/recurrence'
import { seededChance, times } from '../chance'
import { newPlanner, type Planner, tenYears } from '../planners'
import { dayBetween, firstDay, ruleOf, titleOf, today } from '../records'
import { offerJobs } from './offerJobs'

// Work without the planner's screens. Each job answers how much it has found, so that none can win by finding nothing.

const chance = seededChance(5)
const now = new Date()

/**
 * An empty text leaves that part out of the sentence. Its repetition is a weight: 2 of 6 sentences
 * get no clock and 2 of 4 no length, but only 1 of 8 no date.
 */
const dates = ['', 'tomorrow', 'on friday', 'next monday', 'march 20', '4/15', 'in 3 days', 'every tuesday']
const clocks = ['', '', 'at 3pm', 'at 9:30', 'at noon', '2-4pm']
const lengths = ['', '', 'for 45 min', 'for 2 hours']
const sentences = times(6000, () => [titleOf(chance), ...[dates, clocks, lengths].map(chance.pick)].join(' ').trim())

// No month lacks their day: there the two would differ on purpose.
const rules = times(60, index => ruleOf(chance, index, dayBetween(chance, firstDay, '2016-01-28')))
/**
 * Both ends count, so six days on makes a week of seven.
 */
const weekEnd = addDays(today, 6)
const frequencies = {
  daily: RRule.DAILY,
  weekly: RRule.WEEKLY,
  biweekly: RRule.WEEKLY,
  monthly: RRule.MONTHLY,
  yearly: RRule.YEARLY,
}
/**
 * The planner counts weekdays from Sunday as 0, rrule from Monday as 0: Sunday becomes (0 + 6) % 7
 * = 6, Wednesday (3 + 6) % 7 = 2. The week has to start on Sunday here, since with an interval of
 * 2 that decides which days fall into a skipped week.
 */
const asRRule = ({ type, startDate, daysOfWeek }: RecurrenceRule) =>
  new RRule(
    {
      freq: frequencies[type],
      interval: type === 'biweekly' ? 2 : 1,
      dtstart: new Date(startDate),
      wkst: RRule.SU,
      byweekday: daysOfWeek?.map(day => (day + 6) % 7),
    },
    // Without its cache of earlier answers.
    true,
  )
const rrules = rules.map(asRRule)

/** The first letter finds the most. */
function searchIn(planner: Planner) {
  return () => searchEverything({ ...planner, nativeTasks: [], query: 'e', isVisibleForUser: () => true, now }).length
}

/**
 * Reading `offsetHeight` forces the browser to lay out at once; without it the paragraph would be
 * gone before any layout.
 */
function layOutParagraph() {
  const paragraph = document.createElement('p')
  paragraph.innerHTML = 'Buy <b>bread</b>'
  document.body.append(paragraph)
  const height = paragraph.offsetHeight
  paragraph.remove()
  return height
}

const jobs = {
  layout: () => times(100, layOutParagraph).filter(height => height > 0).length,
  chrono: () => sentences.flatMap(text => casual.parse(text, now)).length,
  parser: () => sentences.flatMap(text => parseNaturalLanguageSpans(text, { now }).spans).length,
  rrule: () => rrules.flatMap(rule => rule.between(new Date(today), new Date(weekEnd), true)).length,
  series: () => rules.flatMap(recurrence => expandRecurrence({ recurrence }, today, weekEnd)).length,
  searchNew: searchIn(newPlanner()),
  searchTenYears: searchIn(tenYears()),
}
// Compares the number of days only, not the days themselves.
if (jobs.rrule() !== jobs.series()) throw new Error('The series fall on other days than by rrule')

offerJobs(jobs)
