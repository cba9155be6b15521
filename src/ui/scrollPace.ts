/** How to scroll to what somebody is led to: gliding, unless the system asks for less motion. */
export const scrollPace = (): ScrollBehavior =>
  window.matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth'
