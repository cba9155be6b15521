/*
 * Builds the list of suggestions for the notation that stands before the caret. Each source pairs
 * a finder, which recognises a notation and its range, with a function that turns the typed part
 * into offers. buildSuggestions tries links to notes first, then every source that fits the inbox
 * or the day, and adds the range to each offer, so that the choice can replace the right text.
 * suggestTags does the same for tags alone.
 */
import type { TFunction } from 'i18next'
import { formatDuration } from '../../lib/durationText'
import { queryPattern } from '../../lib/queryPattern'
import { priorityAt, type TaskPriority } from '../priorities'
import { suggestDates } from './dateSuggestions'
import { suggestTimes } from './timeSuggestions'
import {
  findDateTrigger,
  findDeadlineTrigger,
  findDurationTrigger,
  findNoteTrigger,
  findPriorityTrigger,
  findTagTrigger,
  findTimeTrigger,
  matchKnownTags,
  type Trigger,
  type TriggerFinder,
} from './triggers'

// The list under a title field: what the notation before the caret can mean.

type Offer = { display: string; keyword?: string } & (
  | { type: 'tag' | 'note' | 'date' | 'time' | 'deadline'; value: string }
  | { type: 'priority'; value: TaskPriority }
  | { type: 'duration'; value: number }
)

/** Choosing one puts its keyword in place of the typed text; without a keyword the typed text is as good. */
export type Suggestion = Offer & Omit<Trigger, 'partial'>

interface SuggestionOptions {
  allTags: string[]
  /** What can be linked by "[[". */
  noteNames: string[]
  translate: TFunction
  language: string
  use24HourClock: boolean
  now: Date
}

/**
 * Offers know nothing of positions; whoever calls the source adds the range of the trigger to
 * them.
 */
interface Source {
  find: TriggerFinder
  /** Absent: both in the inbox and on the day. */
  inInbox?: boolean
  offers(partial: string, options: SuggestionOptions): Offer[]
}

/**
 * Leaves the type open, because dates and deadlines share these offers.
 */
const dateOffers = (partial: string, { translate, language, now }: SuggestionOptions) =>
  suggestDates(partial, translate, language, now).map(({ date, ...offer }) => ({ value: date, ...offer }))

/**
 * Ascending, as the list shows the first four that fit.
 */
const durations = [15, 30, 45, 60, 75, 90, 105, 120, 150, 180, 240]

/**
 * Asks for no more than the tags, so that suggestTags can call it without the other options.
 */
const tagOffers = (partial: string, { allTags }: Pick<SuggestionOptions, 'allTags'>): Offer[] =>
  matchKnownTags(partial, allTags).map(tag => ({ type: 'tag', value: tag, display: tag, keyword: tag }))

/**
 * Suggestions appear in the order of the sources. Tags and durations have no inInbox and so work
 * in both places.
 */
const sources: Source[] = [
  { find: findTagTrigger, offers: tagOffers },
  {
    find: findDateTrigger,
    inInbox: false,
    offers: (partial, options) => dateOffers(partial, options).map(offer => ({ type: 'date', ...offer })),
  },
  {
    find: findTimeTrigger,
    inInbox: false,
    offers: (partial, { translate, language, use24HourClock }) =>
      suggestTimes(partial, translate, language, use24HourClock).map(({ time, ...offer }) => ({
        type: 'time',
        value: time,
        ...offer,
      })),
  },
  {
    find: findDeadlineTrigger,
    inInbox: true,
    // The display is taken out of the offer first; left in, the spread would put the bare
    // "Tomorrow" back over "Deadline: Tomorrow".
    offers: (partial, options) =>
      dateOffers(partial, options).map(({ display, ...offer }) => ({
        type: 'deadline',
        display: options.translate('task.deadlineWithDate', { date: display }),
        ...offer,
      })),
  },
  {
    find: findPriorityTrigger,
    inInbox: true,
    // The number of marks is the level. There is no keyword, so the typed marks stay as they are.
    offers(marks, { translate }) {
      const { value, label } = priorityAt(marks.length)
      const display = translate('suggestions.priority', { level: translate(label), marks: '!'.repeat(value) })
      return [{ type: 'priority', value, display }]
    },
  },
  {
    find: findDurationTrigger,
    // Compares digits as text: "%1" fits 15, 105, 120, 150 and 180, of which the last is cut off.
    // A bare "%" fits all and gives 15, 30, 45 and 60.
    offers: (partial, { translate }) =>
      durations
        .filter(minutes => String(minutes).startsWith(partial))
        .slice(0, 4)
        .map(minutes => ({
          type: 'duration',
          value: minutes,
          display: `${translate('common.duration')}${translate('common.colon')}${formatDuration(minutes, translate)}`,
          keyword: String(minutes),
        })),
  },
]

/** For titles in which nothing else has a meaning. */
export function suggestTags(text: string, caret: number, allTags: string[]): Suggestion[] {
  const trigger = findTagTrigger(text, caret)
  if (!trigger) return []
  // The typed part has done its work here; what remains of the trigger goes into the suggestion.
  const { partial, ...range } = trigger
  return tagOffers(partial, { allTags }).map(offer => ({ ...offer, ...range }))
}

function suggestNotes(text: string, caret: number, noteNames: string[]): Suggestion[] {
  const trigger = findNoteTrigger(text, caret)
  if (!trigger) return []
  const { partial, ...range } = trigger
  const wanted = queryPattern(partial)
  // The keyword has one opening bracket only, because the first "[" stays in the title like the
  // "@" of a date: "[[gard" becomes "[[Garden]]". At most eight names are offered.
  return noteNames
    .filter(name => wanted.test(name))
    .slice(0, 8)
    .map(name => ({ type: 'note', value: name, display: name, keyword: `[${name}]]`, ...range }))
}

export function buildSuggestions(
  text: string,
  caret: number,
  inInbox: boolean,
  options: SuggestionOptions,
): Suggestion[] {
  // Within a link, nothing else has a meaning.
  const notes = suggestNotes(text, caret, options.noteNames)
  // When no name fits, the search goes on, and the finders of the sources decide for themselves.
  if (notes.length > 0) return notes
  return sources.flatMap(source => {
    // A source without inInbox is compared with the current value itself, so it passes in both
    // places.
    const trigger = (source.inInbox ?? inInbox) === inInbox ? source.find(text, caret) : null
    if (!trigger) return []
    const { partial, ...range } = trigger
    return source.offers(partial, options).map(offer => ({ ...offer, ...range }))
  })
}
