/*
 * Feeds typed sentences to `parseTaskFromText` and compares the title, date, time, duration, tags
 * and recurrence of the first task that comes back. The moment is fixed at Wednesday, 11 March
 * 2026, 10:00 unless a case passes its own, so expected dates don't depend on the real day. Cases
 * for other languages set `i18n.resolvedLanguage`, a global that the parser reads at each call,
 * and it has to be reset afterwards. The last cases also use `parseNaturalLanguageSpans` and
 * `stripSpans` directly, where the positions of a span must fit the text that is cut.
 */
import i18n from 'i18next'
import { afterEach, describe, expect, it } from 'vitest'
import { parseNaturalLanguageSpans, stripSpans } from './parser'
import { parseTaskFromText } from './sentence'

// A Wednesday.
const now = new Date(2026, 2, 11, 10)
/**
 * Undefined when the text yields no task, which is why callers that read a single field use `?.`.
 */
const taskOf = (text: string, moment = now) => parseTaskFromText(text, { now: moment })[0]

describe('a sentence becomes a task', () => {
  // Columns: text, title, date, time, minutes; 30 stands where the text gives no length. In
  // `rangeOf`, "10-2pm" ends at 840, and the shortest positive distance from 600 is 240, so it
  // starts at 10:00. "9-5" runs from 540 to 300, which is -240, and half a day more makes 480.
  // "12:00-06:00" has a padded end that means the morning, so only a whole day may be added: 360 -
  // 720 + 1440 = 1080.
  it.each([
    ['Call mom tomorrow at 5pm #family', 'Call mom', '2026-03-12', '17:00', 30],
    ['Dentist on March 3 from 10 to 11:30', 'Dentist', '2027-03-03', '10:00', 90],
    ['Team sync 10-2pm', 'Team sync', '2026-03-11', '10:00', 240],
    ['Call 3-5PM', 'Call', '2026-03-11', '15:00', 120],
    ['task: email Sam 11am-1', 'Email Sam', '2026-03-11', '11:00', 120],
    ['Night shift from 9pm to 1am', 'Night shift', '2026-03-11', '21:00', 240],
    ['Call Bob 3-5', 'Call Bob 3-5', null, null, 30],
    ['Meet Ana friday next week', 'Meet Ana', '2026-03-20', null, 30],
    ['Call tom at 10', 'Call', '2026-03-12', '10:00', 30],
    ['dinner tonight at 8', 'Dinner', '2026-03-11', '20:00', 30],
    ['Dinner at 8 tonight', 'Dinner', '2026-03-11', '20:00', 30],
    ['Lunch noon-1pm', 'Lunch noon-', '2026-03-11', '13:00', 30],
    ['Fix the sat nav', 'Fix the nav', '2026-03-14', null, 30],
    ['hashtag work call Ana at 3 p.m.', 'Call Ana', '2026-03-11', '15:00', 30],
    ['Pay @tomorrow bill at 5pm', 'Pay @tomorrow bill at 5pm', null, null, 30],
    ['Nap 3m', 'Nap 3m', null, null, 30],
    ['Write 0h5m', 'Write', null, null, 5],
    ['Write for 1 hr 15 min', 'Write', null, null, 75],
    ['x in 400 days', 'X in 400 days', null, null, 30],
    ['from 13pm to 2pm x', 'From 13pm to x', '2026-03-11', '14:00', 30],
    ['Work from 9-5', 'Work', '2026-03-11', '09:00', 480],
    ['Call Zoe at 9 at 4pm', 'Call Zoe at 9', '2026-03-11', '16:00', 30],
    ['Task force meeting', 'Force meeting', null, null, 30],
    ['New task', 'New task', null, null, 30],
    ['Renew passport in 2 weeks.', 'Renew passport', '2026-03-25', null, 30],
    ['plan trip In A Month', 'Plan trip', '2026-04-11', null, 30],
    ['Project review 2/30', 'Project review 2/30', null, null, 30],
    ['Film next friday evening', 'Film', '2026-03-13', '18:00', 30],
    ['Run 06:00-07:00', 'Run', '2026-03-11', '06:00', 60],
    ['Night shift 22:00-06:00', 'Night shift', '2026-03-11', '22:00', 480],
    ['Lunch shift 12:00-06:00', 'Lunch shift', '2026-03-11', '12:00', 1080],
    ['Work 08:00-2pm', 'Work', '2026-03-11', '08:00', 360],
    ['Pay $50 tomorrow', 'Pay $50', '2026-03-12', null, 30],
    ['Dentist friday, 3pm', 'Dentist', '2026-03-13', '15:00', 30],
    ['Dentist friday-3pm', 'Dentist', '2026-03-13', '15:00', 30],
    ['Friday: dentist', 'Dentist', '2026-03-13', null, 30],
    ['Lunch with Ana (tomorrow, 1pm)', 'Lunch with Ana', '2026-03-12', '13:00', 30],
    ['Call Ana, tomorrow, about Bob', 'Call Ana, about Bob', '2026-03-12', null, 30],
    ['Fix bike by friday', 'Fix bike', '2026-03-13', null, 30],
    ['Send report by 5pm', 'Send report', '2026-03-11', '17:00', 30],
  ])('%s', (text, title, date, time, duration) => {
    // Compares just the four named fields, so a row here says nothing about tags or a recurrence.
    expect(taskOf(text)).toMatchObject({ title, date, time, duration })
  })

  // Weekdays are numbers, with Monday as 1 and Saturday as 6. The last row keeps its whole
  // sentence as the title, since cutting the repetition would leave no name.
  it.each([
    [
      'remind me to pay rent every 1st of the month',
      'Pay rent',
      { type: 'monthly', monthDay: 1, monthWeekday: null },
      'Monthly on the 1st',
    ],
    [
      'Gym every mon, wed and fri at 7am for 90 min',
      'Gym',
      { type: 'weekly', daysOfWeek: [1, 3, 5] },
      'Every week on Mon/Wed/Fri',
    ],
    ['Swim every tue, thu, and sat', 'Swim', { type: 'weekly', daysOfWeek: [2, 4, 6] }, 'Every week on Tue/Thu/Sat'],
    ['meditate every morning', 'Meditate', { type: 'daily' }, 'Every morning (9:00 AM)'],
    ['Pills every day until march 20', 'Pills', { type: 'daily', endDate: '2026-03-20' }, 'Every day'],
    ['yoga every tuesday evening', 'Yoga evening', { type: 'weekly', daysOfWeek: [2] }, 'Every week on Tuesday'],
    [
      'Book club every third thursday',
      'Book club',
      { type: 'monthly', monthDay: null, monthWeekday: { week: 3, day: 4 } },
      'Monthly on the 3rd Thursday',
    ],
    [
      'Review every 2nd monday',
      'Review',
      { type: 'monthly', monthDay: null, monthWeekday: { week: 2, day: 1 } },
      'Monthly on the 2nd Monday',
    ],
    ['Bins every other friday', 'Bins', { type: 'biweekly', daysOfWeek: [5] }, 'Every 2 weeks on Friday'],
    [
      'every 2 weeks on monday and thursday',
      'Every 2 weeks on monday and thursday',
      { type: 'biweekly', daysOfWeek: [1, 4] },
      'Every 2 weeks on Mon/Thu',
    ],
  ])('%s', (text, title, recurrence, recurrenceDisplay) => {
    // The date is the day of entry even where the rule skips it: "every tue, thu, and sat" has 11
    // March, a Wednesday.
    expect(taskOf(text)).toMatchObject({ title, date: '2026-03-11', recurrence, recurrenceDisplay })
  })

  it('reads the tags, and nothing from blank text', () => {
    // `findTags` lowers the case, so "#Party" becomes "party"; accents and inner hyphens stay.
    expect(taskOf('Cake #Party #café #follow-up')).toMatchObject({
      title: 'Cake',
      tags: ['party', 'café', 'follow-up'],
    })
    expect(parseTaskFromText('  ')).toEqual([])
  })

  it('finds a date without its year in the years to come', () => {
    expect(taskOf('Party feb 29', new Date(2027, 5, 1))?.date).toBe('2028-02-29')
    // After February 2028 the next 29 February is in 2032, which is too far ahead to be taken, so
    // there is no date.
    expect(taskOf('Party feb 29', new Date(2028, 5, 1))?.date).toBeNull()
    // 31 January plus a month is 31 February, which runs over into 3 March because February 2026
    // has 28 days.
    expect(taskOf('Pay in 1 month', new Date(2026, 0, 31))?.date).toBe('2026-03-03')
  })
})

// The prefixes matter because "tonight" gives the range a part of the day, which changes how a
// bare start is read.
it.each(['', 'from ', 'tonight '])(
  'a range "%s…" lasts at most twelve hours unless both ends name their half',
  before => {
    const hours = ['1', '2', '3', '4', '5', '6', '6:30', '7', '8', '9', '10', '11', '12', '12:30']
    const ends = hours.flatMap(hour => [hour, `${hour}am`, `${hour}pm`])
    // At least one end of each pair is bare, in either order. Pairs such as "9am-8am" are left out
    // because they may rightly last longer than twelve hours.
    const ranges = ends.flatMap(start => hours.flatMap(end => [`${start}-${end}`, `${end}-${start}`]))
    // Collects the offenders instead of stopping at the first, so a failure lists them all.
    // Exactly 720 is allowed: "9-9" lasts twelve hours.
    const long = ranges.filter(range => (taskOf(`Work friday ${before}${range}`)?.duration ?? 0) > 720)
    expect(long).toEqual([])
  },
)

it('knows a name by its capital, also once its word was typed without', () => {
  expect(taskOf('call james')?.title).toBe('Call james')
  // Has to come after the lower-case "james" above: having read the word once without its capital
  // must not change how "James" is read now.
  expect(taskOf('April 5 James 3pm')).toMatchObject({ title: 'James', date: '2026-04-05', time: '15:00' })
})

describe('another language of the interface', () => {
  afterEach(() => {
    // Without a language the parser falls back to English. One left set here would leak into the
    // cases further down.
    i18n.resolvedLanguage = undefined
  })

  // Each sentence holds a word that English would take for a day: "mon", "tom" or "tue".
  it.each([
    ['fr', 'Appeler mon frère'],
    ['de', 'Tom anrufen'],
    ['it', 'Cercare le tue chiavi'],
    ['pl', 'Przeczytać tom drugi'],
  ])('%s: nothing is read into "%s"', (language, text) => {
    i18n.resolvedLanguage = language
    expect(taskOf(text)).toMatchObject({ title: text, date: null, time: null, duration: 30 })
    // English is still understood beside the language of the interface. The Monday after Wednesday
    // the 11th is the 16th.
    expect(taskOf('Gym monday 9am 2h')).toMatchObject({ date: '2026-03-16', time: '09:00', duration: 120 })
  })

  // "20.05" and "20.10" could also be clock times, but after the word for "until" they have to be
  // days. A day without its month, as in "hasta el 20", is the next one, 20 March.
  it.each([
    ['de', 'Tabletten täglich bis So', '2026-03-15'],
    ['de', 'Tabletten täglich bis 20.4', '2026-04-20'],
    ['de', 'Tabletten täglich 8 Uhr bis 20.05', '2026-05-20'],
    ['de', 'Sommerkurs täglich 14-16 Uhr bis 20.10', '2026-10-20'],
    ['pl', 'Krople codziennie do 20.04', '2026-04-20'],
    ['en', 'Pills every day until 30.6', '2026-06-30'],
    ['pl', 'Krople codziennie do piątku', '2026-03-13'],
    ['pt-BR', 'Antibiótico todo dia até sexta', '2026-03-13'],
    ['uk', 'Вітаміни щодня до п’ятниці', '2026-03-13'],
    ['uk', 'Вітаміни щодня до 20-го', '2026-03-20'],
    ['es', 'Vitaminas todos los días hasta el 20', '2026-03-20'],
    ['pt-BR', 'Antibiótico todo dia até dia 20', '2026-03-20'],
    ['pt-BR', 'Antibiótico todo dia até o dia 20', '2026-03-20'],
    ['pt-PT', 'Vitaminas todos os dias até ao dia 20', '2026-03-20'],
  ])('%s: a series ends on the day of "%s"', (language, text, endDate) => {
    i18n.resolvedLanguage = language
    expect(taskOf(text)).toMatchObject({ date: '2026-03-11', recurrence: { type: 'daily', endDate } })
  })

  // Once 20 April has passed, the series is already running and begins today. It must not wait for
  // next year, as a lone "March 3" does in the first table.
  it.each([
    ['2026-03-11', '2026-04-20'],
    ['2026-05-11', '2026-05-11'],
  ])('on %s, a series from April to June begins on %s', (today, date) => {
    i18n.resolvedLanguage = 'de'
    // A date with a time but no zone is read as local time, like `now`. The date alone would be
    // UTC and could fall on the day before.
    const task = taskOf('Yoga jeden Montag vom 20.4 bis 29.6', new Date(`${today}T10:00`))
    expect(task).toMatchObject({ title: 'Yoga', date, recurrence: { endDate: '2026-06-29' } })
  })

  it('has the day before the month', () => {
    i18n.resolvedLanguage = 'fr'
    // Read the other way round, this would be 3 December.
    expect(taskOf('Payer le loyer 12/03')).toMatchObject({ title: 'Payer le loyer', date: '2026-03-12', time: null })
  })

  // Prepositions, "Uhr" and "p. m." must leave the title together with the digits. Parts of the
  // day still count: 下午3:30 is 15:30.
  it.each([
    ['de', 'Treffen um 14:30 Uhr mit Anna', 'Treffen mit Anna', '14:30', 30],
    ['de', 'Treffen von 10:00 bis 11:30 Uhr', 'Treffen', '10:00', 90],
    ['es', 'Cena a las 9:30 p. m. con Ana', 'Cena con Ana', '21:30', 30],
    ['fr', 'Réunion de 10:00 à 11:30', 'Réunion', '10:00', 90],
    ['it', 'Riunione alle 15:00', 'Riunione', '15:00', 30],
    ['pl', 'Spotkanie od 10:00 do 11:30', 'Spotkanie', '10:00', 90],
    ['pt-BR', 'Reunião às 14:30', 'Reunião', '14:30', 30],
    ['uk', 'Зустріч о 14:30', 'Зустріч', '14:30', 30],
    ['zh-CN', '下午3:30开会', '开会', '15:30', 30],
  ])('%s: the words around a time go with it in "%s"', (language, text, title, time, duration) => {
    i18n.resolvedLanguage = language
    expect(taskOf(text)).toMatchObject({ title, time, duration })
  })
})

describe('text that only looks like a date or a time', () => {
  it.each([
    'Menu https://example.org/friday-lunch',
    'Menu [for friday](https://example.org/tomorrow)',
    'Watch example.org/@tom at home',
    'Prepare [[Meeting friday|Agenda 5pm]]',
    'Write to tom@friday.org',
    'Practise F# scales',
    'Loan at 5% interest, 100% sure',
    'Buy shoes at 50$, socks at 5 €',
    'Play Pokémon',
    'Sleep 1.5h more',
    'Marathon in 2:59:30',
    'Invoice 2026/03/11',
    "Prepare Friday's report",
    'Sun-dried tomatoes',
    'Conference march 3-5',
    'Closed until friday',
  ])('%s', text => {
    // The title must come back unchanged, so a piece that is wrongly cut fails a row even if no
    // date was set.
    expect(taskOf(text)).toMatchObject({ title: text, date: null, time: null, duration: 30 })
  })

  it('hides only what belongs to it', () => {
    // The address, "F#minor" and "50%" are passed over one by one, and "friday at 9" after them is
    // still read.
    expect(taskOf('Ask sam@home about F#minor, 50% off friday at 9')).toMatchObject({
      date: '2026-03-13',
      time: '09:00',
    })
    // The pattern for tags refuses a "#" right after a visible ASCII character, as in "F#", but
    // not after a Chinese one.
    expect(taskOf('开会#work tomorrow')).toMatchObject({ tags: ['work'], date: '2026-03-12' })
  })

  it('is never cut out with the words around it', () => {
    // If the hidden link counted as white space, "every friday" would match across it and the link
    // would be cut out as well.
    expect(taskOf('Run every https://example.org friday')?.title).toBe('Run every https://example.org')
    // The "on" stays because "5pm" stands between it and "friday": the two pieces are cut
    // separately.
    expect(taskOf('Meet on 5pm friday with Ana')).toMatchObject({ title: 'Meet on with Ana', time: '17:00' })
  })
})

it('reads "p.m." as it is typed', () => {
  const text = 'Dentist 3:30 p.m. with Ana'
  const { spans } = parseNaturalLanguageSpans(text, { now })
  // Comparing arrays also compares their length, so there must be exactly one span.
  expect(spans).toMatchObject([{ type: 'time', value: '15:30' }])
  // The last dot of "p.m." belongs to the span; otherwise it would be left behind in the title.
  expect(stripSpans(text, spans)).toBe('Dentist with Ana')
})

it('reads thousands of tags or days in a pasted text without a pause', () => {
  const start = performance.now()
  // The last "#" has no name after it, hence one tag fewer than repeats. Equal tags are not
  // merged.
  expect(taskOf('a #'.repeat(7000))?.tags).toHaveLength(6999)
  expect(taskOf('20th, '.repeat(2000))?.date).toBeNull()
  // The limit is wide so that a slow machine passes, while a pattern whose time explodes with the
  // length of the text does not.
  expect(performance.now() - start).toBeLessThan(10_000)
})

it('does not cut a span whose words have moved', () => {
  const { spans } = parseNaturalLanguageSpans('Lunch friday', { now })
  expect(stripSpans('Lunch friday', spans)).toBe('Lunch')
  // "friday" was at 6 to 12, where the longer text has "nch fr". The words differ, so `stripSpans`
  // leaves the text whole.
  expect(stripSpans('Big lunch friday', spans)).toBe('Big lunch friday')
})
