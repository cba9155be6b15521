const edgeZone = 80
const fastest = 14

/** Pixels a frame: the faster the nearer the finger is to an edge of what is visible. */
export function edgeScrollSpeed(y: number, top: number, bottom: number): number {
  const speedAt = (distance: number) =>
    distance >= 0 && distance < edgeZone ? Math.round((1 - distance / edgeZone) * fastest) : 0
  return speedAt(bottom - y) - speedAt(y - top)
}

/** Scrolls frame by frame until `speed` is 0. Returns the function that ends it. */
export function scrollWhileHeld(element: Element | null, speed: () => number, onScroll: () => void): () => void {
  let frame = requestAnimationFrame(function step() {
    const distance = speed()
    if (!element || distance === 0) return
    element.scrollTop += distance
    onScroll()
    frame = requestAnimationFrame(step)
  })
  return () => cancelAnimationFrame(frame)
}
