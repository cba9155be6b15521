import { expect, it } from 'vitest'
import { descriptionText } from '../calendars/descriptionText'
import { parseICS } from '../calendars/ical/parseICS'
import { parseNotes } from '../lib/notesMarkup'
import { splitTitleAndUrl } from '../lib/sharedText'
import { displayTitle, extractTags, shortLabel, splitWebLinks, withOtherWords } from '../lib/titleText'
import { isPhoneNumber } from '../tasks/notesLinks'
import { onOneLine } from '../vaultText/grammar/taskLines'

// An invitation, a published calendar or a shared list can hold any text, and must not freeze the planner.

const now = new Date('2026-03-11T09:00:00Z')
const event = (text: string) =>
  parseICS(`BEGIN:VCALENDAR\nBEGIN:VEVENT\nDTSTART${text}\nRRULE:${text}\nSUMMARY:${text}\nEND:VEVENT`, now)

const length = 200_000
const signs = [
  ...'[](){}*_`#<|\\/:;,."@^=+-0 \t\n',
  '- [',
  '[[',
  'http://a)',
  '`a',
  '[a](',
  '[a](tolvane://task?id=',
  '<a href="http://a">',
  '</a>',
  '<li>',
  '<br> ',
]
const texts = [
  ...signs.map(sign => sign.repeat(length / sign.length)),
  // No pattern takes this for the end of a line.
  ...['- ', '# ', '- [ ] '].map(mark => `${mark}${' '.repeat(length)}\u2028a`),
]

it.each<[string, (text: string) => unknown]>([
  ['notes', parseNotes],
  ['links', splitWebLinks],
  ['title', displayTitle],
  ['label', shortLabel],
  ['tags', extractTags],
  ['new title', text => withOtherWords(text, 'a')],
  ['shared text', splitTitleAndUrl],
  ['number to call', isPhoneNumber],
  ['line of a note', onOneLine],
  ['event', event],
  ['description', text => descriptionText(`<br>${text}`)],
])(
  'reads %s of any signs at once',
  (_, read) => {
    for (const text of texts) {
      // Of the processor: other programs may keep it busy.
      const start = process.cpuUsage()
      read(text)
      expect(process.cpuUsage(start).user / 1000, JSON.stringify(text.slice(0, 30))).toBeLessThan(2000)
    }
  },
  60_000,
)
