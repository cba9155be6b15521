/**
 * How to scroll to what somebody is led to: gliding, unless the system asks for less motion. In a hidden tab, Firefox
 * forgets where it was to glide.
 */
export const scrollPace = (): ScrollBehavior =>
  document.hidden || window.matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth'
