/*
 * Pins down how the journal picture breaks its lines, stacks its card and names its file. No
 * canvas is needed, because the layout takes its text measure as an argument and returns plain
 * data. The helpers below supply that measure and an entry, so each expected number follows from
 * arithmetic.
 */
import { expect, it } from 'vitest'
import { defaultHushProfile } from '../../accounts'
import type { JournalEntry } from './journalEntries'
import { journalImageName, layOutCard, wrapCanvasText } from './journalImage'

/**
 * Ten units for each UTF-16 code unit: a width of 30 holds three Chinese characters.
 */
const measure = (text: string) => text.length * 10
const entry = (text: string, fields = {}): JournalEntry => ({
  id: 'entry:0f8fad5b-d9cb-469f-a165-70867728950e',
  date: '2025-03-01',
  createdAt: '2025-03-01T12:00:00.000Z',
  text,
  legacy: false,
  ...fields,
})
const layOut = (text: string, fields = {}) => layOutCard(entry(text, fields), defaultHushProfile(), true, measure)

it('breaks lines between characters, never within one', () => {
  expect(wrapCanvasText(measure, '一二三四\n\n五', 30)).toEqual(['一二三', '四', '', '五'])
  // The joined emoji is eight code units, so 80 wide against a limit of 50. It is passed through
  // the character splitter, stays whole and overflows a line of its own.
  expect(wrapCanvasText(measure, 'a👨‍👩‍👧b', 50)).toEqual(['a', '👨‍👩‍👧', 'b'])
})

it('lets a closing mark hang rather than begin a line with it, but only one', () => {
  expect(wrapCanvasText(measure, '一二三，四五六！！', 30)).toEqual(['一二三，', '四五六！', '！'])
})

it.each([
  ['an opening mark with what follows it', 40, '一二三《四五》', ['一二三', '《四五》']],
  ['words, with blanks in the margin', 40, 'See the new map', ['See ', 'the ', 'new ', 'map']],
  ['an address', 60, '去a.cn/b看', ['去', 'a.cn/b', '看']],
  ['a word with an apostrophe', 50, '一 don’t', ['一 ', 'don’t']],
])('keeps together %s', (_, width, text, lines) => expect(wrapCanvasText(measure, text, width)).toEqual(lines))

it('grows with the text', () => {
  expect(layOut('短').height).toBe(608)
  // 259 breaks make 260 lines: 260 + 59 × 260 + 160 = 15,760, still under the limit of 16,000. One
  // line would need only 479, so the minimum of 608 applies above.
  expect(layOut('\n'.repeat(259)).height).toBe(15_760)
})

it('signs the entry with place and time at its foot', () => {
  const { height, labels } = layOut('短', { city: '广州', weather: '22°C', timeZone: 'Asia/Shanghai' })
  const footer = labels.filter(label => label.y > height - 130).map(({ text, y }) => [text, height - y])
  expect(footer).toEqual([
    ['广州  22°C', 125],
    ['2025/03/01 20:00', 82],
    ['HUSH · 日记', 31],
  ])
})

it('names the file by the day and the entry', () => {
  expect(journalImageName(entry(''))).toBe('HUSH-日记-2025-03-01-70867728950e.png')
})
