/*
 * Runs titles through the functions that read, show, cut and rewrite them. Tables pair a title
 * with its expected forms, covering links, tags, addresses and their mixtures, and the links to
 * tasks are checked here too because their labels are made from titles.
 */
import { expect, it } from 'vitest'
import { taskMarkdownLink } from './taskLinks'
import {
  displayTitle,
  endOfWords,
  extractTags,
  isSingleWebAddress,
  plainTitle,
  shortLabel,
  splitTrailingTag,
  splitWebLinks,
  splitWikiLinks,
  stripTagFromTitle,
  withOtherWords,
} from './titleText'

// Each row holds a title, its display form and its plain form. A wiki link vanishes beside other
// words, but lends its label where only tags would remain.
it.each([
  ['Call [plumber](https://example.org/a) #work', 'Call plumber #work', 'Call plumber'],
  ['Read https://example.org/#top  #Später', 'Read https://example.org/#top #Später', 'Read https://example.org/#top'],
  ['Plan [[Projects/Garden]] beds #home', 'Plan beds #home', 'Plan beds'],
  ['[[Projects/Garden#Beds]] #home', 'Garden #home', 'Garden'],
  ['[[Projects/Garden|the garden]] [[Pond]]', 'the garden', 'the garden'],
  ['[[]] [1] (2) #1', '[[]] [1] (2) #1', '[[]] [1] (2) #1'],
])('shows "%s" as "%s" and "%s"', (title, display, plain) => {
  expect([displayTitle(title), plainTitle(title)]).toEqual([display, plain])
})

it('finds tags of any script, but none inside an address', () => {
  // A tag may follow a letter directly, as in "买菜#家", but must begin with a letter itself, so "#9"
  // is none.
  expect(extractTags('#Work, 买菜#家 https://example.org/#no #9 #a/b-c_d')).toEqual(['work', '家', 'a/b-c_d'])
})

// A bracket that the address opened stays in it; one that it didn't open ends it. A comma is kept.
it.each([
  ['see https://example.org/a_(b), ok', ['https://example.org/a_(b),', 'example.org/a_(b),']],
  ['(http://example.org/) ok', ['http://example.org/', 'example.org']],
  ['[map](geo:1,2)', ['geo:1,2', 'map']],
  ['[a_(b)](https://example.org/a_(b))', ['https://example.org/a_(b)', 'a_(b)']],
])('links "%s"', (text, expected) => {
  const links = splitWebLinks(text).flatMap(piece => ('href' in piece ? [piece.href, piece.label] : []))
  expect(links).toEqual(expected)
})

// The URL parser drops a leading control character and lower-cases the scheme, so the check has to
// use the parsed protocol, not the written text.
it.each(['javascript:alert`1`', 'JavaScript:alert`1`', '\u0001javascript:alert`1`', 'data:text/html,x', 'vbscript:x'])(
  'leaves an address that runs code as text: %s',
  address => {
    const text = `[click](${address})`
    expect(splitWebLinks(text)).toEqual([{ text }])
    expect(displayTitle(text)).toBe(text)
  },
)

it('keeps every character when it cuts a text at its links', () => {
  expect(splitWebLinks('a (http://b.c) d')).toEqual([
    { text: 'a (' },
    { href: 'http://b.c', label: 'b.c' },
    { text: ') d' },
  ])
  expect(splitWikiLinks('see [[ A/B.x#c ]]!')).toEqual([
    { text: 'see ' },
    { note: 'A/B.x#c', label: 'B.x' },
    { text: '!' },
  ])
})

// Each tag at the end takes just one space with it, so of two spaces the first stays with the
// words.
it.each([
  [' #work', ''],
  ['Ask  #work #home', 'Ask '],
  ['Ask #work now', 'Ask #work now'],
  ['Ask ', 'Ask '],
])('lets the words of "%s" end behind "%s"', (title, words) => {
  expect(title.slice(0, endOfWords(title))).toBe(words)
})

it('takes out one tag as a whole', () => {
  // A hyphen belongs to a tag's name, which is why "#obsidian-sync" is another tag and stays.
  expect(stripTagFromTitle('Fix #Obsidian #obsidian-sync  now #obsidian', 'obsidian')).toBe('Fix #obsidian-sync now')
})

it('changes the words of a title, not its links and tags', () => {
  const title = 'Call [Ann](https://a.example/#b) [[People/Ann|her]] #work #home [x](obsidian://x) https://c.example'
  // "#work" isn't added again, since "#Work" in the new words equals it but for case. The web link
  // shrinks to its address, while the link with another scheme stays whole.
  expect(withOtherWords(title, 'Write to her #Work')).toBe(
    'Write to her #Work https://a.example/#b [[People/Ann|her]] #home [x](obsidian://x) https://c.example',
  )
  expect(withOtherWords('Call Ann', 'Write')).toBe('Write')
})

it('shortens and splits titles', () => {
  expect(shortLabel('x'.repeat(48))).toHaveLength(48)
  // Of these 60 characters the first 47 are kept; the last of them is the space, which is trimmed
  // before the "…".
  expect(shortLabel(`${'x'.repeat(46)} ${'y'.repeat(13)}`)).toBe(`${'x'.repeat(46)}…`)
  expect(splitTrailingTag('Buy #food milk #home')).toEqual(['Buy #food milk', '#home'])
  expect(splitTrailingTag('#home')).toEqual(['#home', null])
})

it('links to a task by its words', () => {
  expect(taskMarkdownLink({ id: 'a)b', title: 'Call [plumber](https://example.org) #work' })).toBe(
    '[Call plumber](tolvane://task?id=a%29b)',
  )
  // Without its tags this title is empty, so "…" stands in as the label.
  expect(taskMarkdownLink({ id: 1, title: '#work #home' })).toBe('[…](tolvane://task?id=1)')
})

it('tells a single address from a text with one', () => {
  expect([' Https://example.org ', 'a https://b.c', 'https://b.c d'].map(isSingleWebAddress)).toEqual([
    true,
    false,
    false,
  ])
})
