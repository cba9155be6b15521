import { expect, it } from 'vitest'
import { allTags, filterByTags } from './tags'

const items = [
  { title: 'Report #Work #home' },
  { title: 'Walk' },
  { title: 'Fair #town', imported: true },
  { title: 'Paint #art' },
]

it('filters own items by their tags and leaves the others', () => {
  expect(allTags(items)).toEqual(['art', 'home', 'work'])
  expect(filterByTags(items, ['work'])).toEqual(items.slice(0, 3))
  expect(filterByTags(items, [])).toEqual(items.slice(1, 3))
})
