import { pieceByPiece } from './longLists'
import { oncePerRecord } from './oncePerRecord'
import { extractTags } from './titleText'

interface Titled {
  title?: string
  imported?: boolean
}

const tagsOf = oncePerRecord((item: Titled) => (item.imported ? [] : extractTags(item.title ?? '')))

const tagsByPiece = pieceByPiece((items: Titled[]) => [...new Set(items.flatMap(tagsOf))])

/** The tags in use, sorted; imported items bring none. */
export const allTags = (items: Titled[]): string[] => [...new Set(tagsByPiece(items).flat())].sort()

/** What the timelines show while these tags are selected: untagged and imported items always stay. */
export function filterByTags<Item extends Titled>(items: Item[], selectedTags: string[]): Item[] {
  const selected = new Set(selectedTags)
  return items.filter(item => {
    const tags = tagsOf(item)
    return !tags.length || tags.some(tag => selected.has(tag))
  })
}
