/*
 * Checks the list under a title field from the typed text to the chosen suggestion. The first
 * group compares what buildSuggestions offers for a notation before the caret, on a day and in the
 * inbox. The second passes an offer on to applySuggestion and the pressed keys to readListKey. All
 * of it shares one context with a fixed day, a few tags and notes, and the English translations.
 */
import { createInstance } from 'i18next'
import { describe, expect, it } from 'vitest'
import english from '../../../public/locales/en/translation.json'
import { applySuggestion, readListKey } from './completion'
import { buildSuggestions } from './suggestions'

/**
 * An instance of its own keeps the labels English, whatever language the shared one has.
 */
const i18n = createInstance()
await i18n.init({ lng: 'en', resources: { en: { translation: english } } })

const context = {
  allTags: ['work', 'art', 'artist', 'wörk'],
  noteNames: ['Art of bread', 'Garden', 'Kitchen garden', 'Menú'],
  translate: i18n.t,
  language: 'en',
  use24HourClock: true,
  now: new Date(2026, 2, 11, 10), // a Wednesday
}

/**
 * The caret stands at the end of the text, and the title belongs to a day unless inInbox is set.
 */
const offered = (text: string, inInbox = false) => buildSuggestions(text, text.length, inInbox, context)
const valuesOf = (text: string, inInbox = false) => offered(text, inInbox).map(({ value }) => value)

describe('the list offers', () => {
  it.each([
    ['Plan @t', ['2026-03-11', '2026-03-12', '2026-03-17', '2026-03-12']],
    ['Plan @tom', ['2026-03-12']],
    ['Plan @wed', ['2026-03-18']],
    ['Plan @next', ['2026-03-18']],
    ['Plan @next f', ['2026-03-13']],
    ['Plan @ma 3', ['2026-03-03']],
    ['Plan @feb 30', ['2026-03-02']],
    ['Plan @3-14', ['2026-03-14']],
    ['Plan @12/24/2027', ['2027-12-24']],
    ['Plan @13/1', []],
    ['Call ~9', ['09:00', '21:00']],
    ['Call ~12', ['00:00', '12:00']],
    ['Call ~9:', ['09:00', '21:00', '09:15', '21:15', '09:30', '21:30', '09:45', '21:45']],
    ['Call ~9:30', ['09:30']],
    ['Call ~9:3', ['09:30', '21:30']],
    ['Call ~5 pm', ['17:00']],
    ['Call ~17', ['17:00']],
    ['Call ~0', []],
    ['Call ~9:75', []],
    ['Call ~n', ['12:00', '21:00']],
    ['Read %1', [15, 105, 120, 150]],
    ['Read %', [15, 30, 45, 60]],
    ['Plan #ar', ['art', 'artist']],
    ['计划#ar', ['art', 'artist']],
    ['Plan [[menu', ['Menú']],
    ['Buy $fri', []],
    ['Buy !!', []],
  ])('%s', (text, values) => {
    expect(valuesOf(text)).toEqual(values)
  })

  it('deadlines and priorities in the inbox', () => {
    expect(offered('Buy $tom', true)).toMatchObject([{ value: '2026-03-12', display: 'Deadline: Tomorrow' }])
    expect(offered('Buy !!', true)).toMatchObject([{ value: 2, display: 'Medium priority (!!)' }])
    // Marks that touch the word before them are part of the text, and "@" has no meaning in the
    // inbox.
    expect(valuesOf('Buy!!', true)).toEqual([])
    expect(valuesOf('Buy @fri', true)).toEqual([])
  })

  // A sign directly after a letter or digit, "ü" included, starts no notation, nor does one within
  // a link, even an unfinished one.
  it.each(['F#', 'sam@t', 'Pay 100%', 'https://example.org/@t', '[[Notes @t', 'Über~9'])('nothing for %s', text => {
    expect(valuesOf(text)).toEqual([])
  })

  it('words in the language of the interface', () => {
    // The label follows the language, but the keyword stays English, as it is what goes into the
    // title.
    const [today] = buildSuggestions('@tod', 4, false, { ...context, language: 'de' })
    expect(today).toMatchObject({ display: 'Heute', keyword: 'today' })
    expect(offered('~noon')[0]?.display).toBe('12:00 (Noon)')
    expect(offered('%90')[0]?.display).toBe('Duration: 1h 30m')
  })
})

describe('choosing', () => {
  // Takes the first offer, as pressing a key on a fresh list would. The throw names the text when
  // nothing is offered.
  const choose = (text: string, byKey: boolean, caret = text.length) => {
    const [first] = buildSuggestions(text, caret, false, context)
    if (!first) throw new Error(`nothing is offered for ${text}`)
    return applySuggestion(text, first, byKey)
  }

  it('completes the notation and goes on after it', () => {
    expect(choose('Lunch @tom', true)).toMatchObject({ title: 'Lunch @tomorrow ', caret: 16 })
    expect(choose('Lunch @tom', false)).toMatchObject({ title: 'Lunch @tomorrow', caret: 15 })
    // With text after the caret, the blank already there is used instead of a second one, and the
    // caret moves past it.
    expect(choose('Lunch @tom with Ana', true, 10)).toMatchObject({ title: 'Lunch @tomorrow with Ana', caret: 16 })
    expect(choose('Lunch @friday with Ana', true, 9)).toMatchObject({ title: 'Lunch @friday with Ana', caret: 14 })
    expect(choose('Water [[gard', true)).toMatchObject({ title: 'Water [[Garden]] ', caret: 17, used: null })
    expect(choose('Plan #wo', false)).toMatchObject({ title: 'Plan #work ', caret: 11, used: null })
    expect(choose('Call ~9:30', true)).toMatchObject({ title: 'Call ~9:30 ', caret: 11, used: { text: '~9:30' } })
  })

  // Starts from a plain key press with the first entry selected; "more" overrides single
  // properties of the event.
  const press = (key: string, text: string, more = {}) => {
    const event = {
      key,
      keyCode: 0,
      isComposing: false,
      shiftKey: false,
      ctrlKey: false,
      altKey: false,
      metaKey: false,
    }
    return readListKey({ ...event, ...more }, text, offered(text), 0)
  }

  // Offers exist for these texts, as Tab shows, but Space must stay an ordinary character, since
  // more words may follow.
  it.each(['Plan @next', 'Call ~5', 'Plan #art', 'Save 50 %'])('leaves the blank after "%s" to the title', text => {
    expect(press(' ', text)).toBeNull()
    expect(press('Tab', text)).toHaveProperty('chosen')
  })

  it('takes Space after a finished notation, but no key of an input method', () => {
    expect(press(' ', 'Plan @fri')).toHaveProperty('chosen')
    expect(press(' ', 'Plan @fri', { isComposing: true })).toBeNull()
    // Browsers report key code 229 while an input method handles the key.
    expect(press('Tab', 'Plan @fri', { keyCode: 229 })).toBeNull()
    expect(press('Tab', 'Plan @fri', { shiftKey: true })).toBeNull()
  })

  it('moves around the list with the arrows', () => {
    expect(press('ArrowUp', 'Plan @t')).toEqual({ selectedIndex: 3 })
    expect(press('ArrowDown', 'Plan @t')).toEqual({ selectedIndex: 1 })
  })
})
