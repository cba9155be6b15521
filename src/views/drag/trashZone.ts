import { remInPixels } from '../../ui/remInPixels'

const tolerance = 24

interface Box {
  left: number
  right: number
  top: number
  bottom: number
}

/** Where the classic layout will place the trash button, which comes only while something is dragged. */
function expectedButton(): Box {
  const rem = remInPixels()
  const height = window.visualViewport?.height ?? window.innerHeight
  // On wide windows beside the side panel, on phones above the tab bar.
  const [left, bottom] = window.innerWidth >= 721 ? [340 + rem, height - 1.5 * rem] : [rem, height - 4.5 * rem]
  return { left, right: left + 4 * rem, top: bottom - 4 * rem, bottom }
}

/** Whether a finger is over the trash button, or near enough. */
export function isOverTrashZone({ x, y }: { x: number; y: number }, button: Element | null): boolean {
  const { left, right, top, bottom } = button?.getBoundingClientRect() ?? expectedButton()
  return x >= left - tolerance && x <= right + tolerance && y >= top - tolerance && y <= bottom + tolerance
}
