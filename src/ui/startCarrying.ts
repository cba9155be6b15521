import { plainTitle } from '../lib/titleText'

/** Begins the browser's dragging. Below the pointer, one sees a small card: the whole one would cover where it lands. */
export function startCarrying(dataTransfer: DataTransfer, id: string | number, title: string, color: string): void {
  dataTransfer.effectAllowed = 'move'
  // Without data, some browsers start no drag. Text would be searched for, if let go on the browser's tabs.
  dataTransfer.setData('application/x-task', String(id))
  const card = document.createElement('p')
  card.className = 'truncate rounded-md border border-l-4 bg-surface px-3 py-1 font-medium text-ink'
  card.style.borderLeftColor = color
  card.textContent = plainTitle(title)
  const picture = document.createElement('div')
  // A border, as browsers cut padding off; within the window, as else some give the drag up.
  picture.className = 'pointer-events-none fixed top-0 left-0 max-w-[280px] border-t-24 border-transparent'
  picture.append(card)
  document.body.append(picture)
  dataTransfer.setDragImage(picture, 16, 0)
  requestAnimationFrame(() => picture.remove())
}
