// What the page's address asks for. It is read once: parameters that have been dealt with leave the address while the
// page is open, and the layout must not change then.

export interface PageParameters {
  layout: 'classic' | 'calm'
  view: string | null
  /** At noon. */
  date: Date | null
  dial: boolean
  /** The dial opens as a quiet picture. */
  ambient: boolean
}

function readDate(text: string | null, now: Date): Date | null {
  const [, year = 0, month = 0, day = 0] = text?.match(/^(\d{4})-(\d\d)-(\d\d)$/)?.map(Number) ?? []
  // Numbers past the end of a month carry over into the next one.
  return year > 0 && Math.abs(year - now.getFullYear()) <= 100 ? new Date(year, month - 1, day, 12) : null
}

export function readPageParameters(search: string, now: Date): PageParameters {
  const parameters = new URLSearchParams(search)
  return {
    layout: parameters.get('layout') === 'classic' ? 'classic' : 'calm',
    view: parameters.get('view'),
    date: readDate(parameters.get('date'), now),
    dial: parameters.has('dial'),
    ambient: parameters.has('ambient'),
  }
}

export const pageParameters = readPageParameters(globalThis.location?.search ?? '', new Date())
