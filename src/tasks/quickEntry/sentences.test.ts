/*
 * Checks that whole sentences in ten languages become the title and the time that people mean by
 * them. Each line of a language's file goes through parseTaskFromText, and planOf shortens the
 * task to the notation of those files. The examples in the voice placeholders of the translations
 * are read the same way. The last test follows a German title through the parser and the draft,
 * before and after its words are fetched.
 */
import { readFileSync } from 'node:fs'
import i18n from 'i18next'
import { afterEach, describe, expect, it } from 'vitest'
import { firstDraft, reduceDraft } from './draft'
import { fetchOwnReader } from './ownReader'
import { parseNaturalLanguageSpans, stripSpans } from './parser'
import { titleOf } from './reader/title'
import { ownLanguages } from './reader/words'
import { en } from './reader/words/en'
import { parseTaskFromText } from './sentence'

// As people say them. The folder has a file for each language, with a line for each sentence: its words, then the title
// and the time that it means, or nothing more where all of it goes into the inbox. After a blank line come titles in which
// such words mean something else.

const languages = ['de', 'en', 'es', 'fr', 'it', 'pl', 'pt-BR', 'pt-PT', 'uk', 'zh-CN']
/**
 * Months count from 0, so this is 11 March, and "tomorrow" is 2026-03-12 in the expectations
 * below.
 */
const now = new Date(2026, 2, 11, 10) // a Wednesday

// The language is shared state of i18next, so one left behind would decide how the next test reads
// its text.
afterEach(() => {
  i18n.resolvedLanguage = undefined
})

const read = (path: string) => readFileSync(new URL(path, import.meta.url), 'utf8')

/**
 * A repetition takes the place of the date, and the usual 30 minutes are left out: an hour
 * tomorrow at three is "2026-03-12 15:00 60m".
 */
function planOf(text: string) {
  const [task] = parseTaskFromText(text, { now })
  if (!task) throw new Error('no task')
  const { title, date, time, duration, recurrence } = task
  // An array of days is joined by commas, so Monday and Wednesday give "weekly 1,3".
  const rule = recurrence && [recurrence.type, recurrence.daysOfWeek ?? recurrence.monthDay].filter(Boolean).join(' ')
  const when = [rule ?? date, time, duration !== 30 && `${duration}m`].filter(Boolean).join(' ')
  return { title: title.toLowerCase(), when }
}

describe.each(languages)('%s', language => {
  const lines = read(`sentences/${language}.txt`).split('\n').filter(Boolean)

  // A line without arrows expects its whole text as the title and no time at all.
  it.each(lines.map(line => line.split(' → ')))('%s', (text = '', title = text, when = '') => {
    i18n.resolvedLanguage = language
    // This second reading serves only the message of a failure, which shows the kinds found for
    // each word.
    const { words } = titleOf(text, language, ownLanguages[language] ?? en, '2026-03-11')
    const row = words.map(({ text: word, senses }) => `${word} (${[...senses.kinds.keys()].join(' or ')})`)
    expect(planOf(text), `read as ${row.join(' ')}`).toEqual({ title: title.toLowerCase(), when })
  })

  it.each(['placeholder', 'placeholderWithoutAi'])('plans the first example of voice.%s as it says', text => {
    i18n.resolvedLanguage = language
    const { voice } = JSON.parse(read(`../../../public/locales/${language}/translation.json`))
    // A placeholder without quotation marks leaves the example empty, and planOf then throws.
    const [, example = ''] = voice[text].match(/[„“«"]\s?([^”“»"]+)/) ?? []
    expect(planOf(example).when).toBe('2026-03-12 15:00')
  })
})

it('reads only the tags of a title until its language is here, and shows the typed words of what it reads', async () => {
  i18n.resolvedLanguage = 'de'
  const title = 'Zahnarzt morgen um 15 Uhr #arzt'
  // No words are passed here, unlike in parseTaskFromText, so the result depends on what has been
  // fetched.
  expect(parseNaturalLanguageSpans(title, { now }).spans).toMatchObject([{ type: 'tag' }])
  expect(await fetchOwnReader('de')).toBe(true)
  const { spans } = parseNaturalLanguageSpans(title, { now })
  expect(spans.map(({ display }) => display)).toEqual(['morgen', 'um 15 Uhr', '#arzt'])
  expect(stripSpans(title, spans)).toBe('Zahnarzt #arzt')

  const opened = reduceDraft(firstDraft, {
    type: 'open',
    newTask: { title: '', date: '2026-03-14', startTime: '11:00' },
  })
  const typed = (text: string) => reduceDraft(opened, { type: 'title', title: text, used: null, now }).newTask
  expect(typed('Zahnarzt morgen')).toMatchObject({ date: '2026-03-12', startTime: '11:00' })
  // Here neither the date nor the "10:00" is taken over; the values the draft was opened with
  // stay.
  expect(typed('Zahnarzt nächsten Monat um 10:00')).toMatchObject({ date: '2026-03-14', startTime: '11:00' })
})
