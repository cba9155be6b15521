import type { ReactNode } from 'react'
import { useAppContext } from '../../core'
import { cardColumnCount, cardSizeScale } from '../../goals'
import { useElementSize } from '../../ui/useElementSize'

const gap = 16
const narrowestCard = 300
const widestCard = 560

/** How large the user wants the cards of the space to be. */
export const useSpaceCardScale = () => cardSizeScale(useAppContext().spaceCardSize)

/** As many columns as there is room for; 3 until the element has been measured. */
export function useCardColumns() {
  const scale = useSpaceCardScale()
  const [ref, { width }] = useElementSize<HTMLDivElement>()
  return { ref, scale, columns: width ? cardColumnCount(width, { min: narrowestCard, gap, scale }) : 3 }
}

interface CardGridProps<Item> {
  items: Item[]
  columns: number
  scale: number
  isCentred?: boolean
  children(item: Item): ReactNode
}

/** Cards of different heights, dealt out to columns one after the other. */
export function CardGrid<Item extends { id: string }>({
  items,
  columns,
  scale,
  isCentred,
  children,
}: CardGridProps<Item>) {
  if (items.length === 0) return null
  const count = Math.min(columns, items.length)
  const isShort = items.length < columns
  return (
    <div
      className={`flex w-full items-start gap-4 ${isCentred ? 'mx-auto' : ''}`}
      style={{ zoom: scale, maxWidth: isShort ? items.length * widestCard + (items.length - 1) * gap : undefined }}
    >
      {Array.from({ length: count }, (_, column) => (
        <div key={column} className="grid min-w-0 grow basis-0 gap-4">
          {items.filter((_, index) => index % count === column).map(children)}
        </div>
      ))}
    </div>
  )
}
