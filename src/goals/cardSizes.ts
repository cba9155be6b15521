// How large the cards of the goals and projects space are drawn on this device, and how many stand in a row.

export const spaceCardSizes = [
  { id: 'small', scale: 0.9, labelKey: 'cardSize.small' },
  { id: 'normal', scale: 1, labelKey: 'cardSize.normal' },
  { id: 'large', scale: 1.15, labelKey: 'cardSize.large' },
  { id: 'larger', scale: 1.3, labelKey: 'cardSize.larger' },
] as const

export type SpaceCardSize = (typeof spaceCardSizes)[number]['id']

export const normalizeCardSize = (id: unknown): SpaceCardSize =>
  spaceCardSizes.find(size => size.id === id)?.id ?? 'normal'

export const cardSizeScale = (id: SpaceCardSize): number => spaceCardSizes.find(size => size.id === id)?.scale ?? 1

interface CardGrid {
  /** The smallest width of a card, and the space between two, at scale 1. */
  min: number
  gap: number
  scale?: number
}

export const cardColumnCount = (width: number, { min, gap, scale = 1 }: CardGrid): number =>
  Math.max(1, Math.floor((width + gap * scale) / ((min + gap) * scale)))
