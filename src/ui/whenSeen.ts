/** A ref that calls when its element comes into sight, and again after each drawing that leaves it there. */
export const whenSeen = (onSeen: () => void) => (element: HTMLElement | null) => {
  if (!element) return
  const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && onSeen())
  observer.observe(element)
  return () => observer.disconnect()
}
