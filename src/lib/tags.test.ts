/*
 * Checks which tags a set of lists yields, and which items stay under a selection.
 */
import { expect, it } from 'vitest'
import { allTags, filterByTags } from './tags'

const items = [
  { title: 'Report #Work #home' },
  { title: 'Walk' },
  { title: 'Fair #town', imported: true },
  { title: 'Paint #art' },
]

it('reads each title of each list by itself', () => {
  // Titles are searched as one joined text, so an address or a lone "#" at a title's end must not
  // run into the next.
  const titles = ['See https://example.org/', '#first of its title', 'Ends with #', 'word #last', 'word']
  expect(
    allTags(
      titles.map(title => ({ title })),
      [{}, { title: '#Last #other' }],
    ),
  ).toEqual(['first', 'last', 'other'])
})

it('filters own items by their tags and leaves the others', () => {
  expect(allTags(items)).toEqual(['art', 'home', 'work'])
  expect(filterByTags(items, ['work'])).toEqual(items.slice(0, 3))
  expect(filterByTags(items, [])).toEqual(items.slice(1, 3))
})
