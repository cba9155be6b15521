import { pieceByPiece } from './longLists'
import { oncePerRecord } from './oncePerRecord'
import { extractTags, tagsOfTitles } from './titleText'

interface Titled {
  title?: string
  imported?: boolean
}

const taggedText = (item: Titled) => (item.imported ? '' : (item.title ?? ''))

const tagsOf = oncePerRecord((item: Titled) => extractTags(taggedText(item)))

const tagsByPiece = pieceByPiece((items: Titled[]) => tagsOfTitles(items.map(taggedText)))

/** The tags in use in these lists, sorted; imported items bring none. */
export function allTags(...lists: Titled[][]): string[] {
  const tags = new Set<string>()
  for (const ofPiece of lists.flatMap(tagsByPiece)) for (const tag of ofPiece) tags.add(tag)
  return [...tags].sort()
}

/** What the timelines show while these tags are selected: untagged and imported items always stay. */
export function filterByTags<Item extends Titled>(
  items: Item[],
  selectedTags: string[],
  isShownAnyway: (item: Item) => boolean = () => false,
): Item[] {
  const selected = new Set(selectedTags)
  return items.filter(item => {
    const tags = tagsOf(item)
    return !tags.length || tags.some(tag => selected.has(tag)) || isShownAnyway(item)
  })
}
