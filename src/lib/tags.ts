import { extractTags } from './titleText'

interface Titled {
  title?: string
  imported?: boolean
}

/** The tags in use, sorted; imported items bring none. */
export const allTags = (items: Titled[]) =>
  [...new Set(items.flatMap(item => (item.imported ? [] : extractTags(item.title ?? ''))))].sort()

/** What the timelines show while these tags are selected: untagged and imported items always stay. */
export function filterByTags<Item extends Titled>(items: Item[], selectedTags: string[]): Item[] {
  const selected = new Set(selectedTags)
  return items.filter(item => {
    const tags = item.imported ? [] : extractTags(item.title ?? '')
    return !tags.length || tags.some(tag => selected.has(tag))
  })
}
