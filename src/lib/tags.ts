import { oncePerRecord } from './oncePerRecord'
import { extractTags } from './titleText'

interface Titled {
  title?: string
  imported?: boolean
}

const tagsOf = oncePerRecord((item: Titled) => (item.imported ? [] : extractTags(item.title ?? '')))

/** The tags in use, sorted; imported items bring none. */
export function allTags(items: Titled[]): string[] {
  const tags = new Set<string>()
  for (const item of items) for (const tag of tagsOf(item)) tags.add(tag)
  return [...tags].sort()
}

/** What the timelines show while these tags are selected: untagged and imported items always stay. */
export function filterByTags<Item extends Titled>(items: Item[], selectedTags: string[]): Item[] {
  const selected = new Set(selectedTags)
  return items.filter(item => {
    const tags = tagsOf(item)
    return !tags.length || tags.some(tag => selected.has(tag))
  })
}
