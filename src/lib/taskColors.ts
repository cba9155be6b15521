import type { ParseKeys } from 'i18next'

// The colour classes that records store, and their hex values for widgets, exports and inline styles.

interface NamedColor {
  name: ParseKeys
  class: string
}

type Palette = [NamedColor, ...NamedColor[]]

/** The colours of tasks and projects; the first is the default. */
export const taskColorPalette: Palette = [
  { name: 'colors.blue', class: 'bg-blue-500' },
  { name: 'colors.purple', class: 'bg-purple-500' },
  { name: 'colors.green', class: 'bg-green-500' },
  { name: 'colors.orange', class: 'bg-orange-500' },
  { name: 'colors.pink', class: 'bg-pink-500' },
  { name: 'colors.indigo', class: 'bg-indigo-500' },
  { name: 'colors.red', class: 'bg-red-500' },
  { name: 'colors.teal', class: 'bg-teal-500' },
  { name: 'colors.yellow', class: 'bg-yellow-500' },
]

/** Events of other calendars are grey unless the user chooses otherwise. */
export const calendarColorPalette: Palette = [{ name: 'colors.gray', class: 'bg-gray-600' }, ...taskColorPalette]

export const defaultTaskColor = 'bg-blue-500'

export const frameColorPalette: Palette = [
  { name: 'frames.colors.indigo', class: 'bg-indigo-200' },
  { name: 'frames.colors.amber', class: 'bg-amber-200' },
  { name: 'frames.colors.green', class: 'bg-green-200' },
  { name: 'frames.colors.blue', class: 'bg-blue-200' },
  { name: 'frames.colors.rose', class: 'bg-rose-200' },
  { name: 'frames.colors.purple', class: 'bg-purple-200' },
  { name: 'frames.colors.teal', class: 'bg-teal-200' },
  { name: 'frames.colors.orange', class: 'bg-orange-200' },
]

/** The -400, -500 and -600 shades. */
const shades: Record<string, [string, string, string]> = {
  slate: ['#94a3b8', '#64748b', '#475569'],
  gray: ['#9ca3af', '#6b7280', '#4b5563'],
  zinc: ['#a1a1aa', '#71717a', '#52525b'],
  neutral: ['#a3a3a3', '#737373', '#525252'],
  stone: ['#a8a29e', '#78716c', '#57534e'],
  red: ['#f87171', '#ef4444', '#dc2626'],
  orange: ['#fb923c', '#f97316', '#ea580c'],
  amber: ['#fbbf24', '#f59e0b', '#d97706'],
  yellow: ['#facc15', '#eab308', '#ca8a04'],
  lime: ['#a3e635', '#84cc16', '#65a30d'],
  green: ['#4ade80', '#22c55e', '#16a34a'],
  emerald: ['#34d399', '#10b981', '#059669'],
  teal: ['#2dd4bf', '#14b8a6', '#0d9488'],
  cyan: ['#22d3ee', '#06b6d4', '#0891b2'],
  sky: ['#38bdf8', '#0ea5e9', '#0284c7'],
  blue: ['#60a5fa', '#3b82f6', '#2563eb'],
  indigo: ['#818cf8', '#6366f1', '#4f46e5'],
  violet: ['#a78bfa', '#8b5cf6', '#7c3aed'],
  purple: ['#c084fc', '#a855f7', '#9333ea'],
  fuchsia: ['#e879f9', '#d946ef', '#c026d3'],
  pink: ['#f472b6', '#ec4899', '#db2777'],
  rose: ['#fb7185', '#f43f5e', '#e11d48'],
}

function shadeHex(colorClass: string): string | undefined {
  const [, family = '', shade] = colorClass.match(/^bg-([a-z]+)-([456])00$/) ?? []
  return shades[family]?.[Number(shade) - 4]
}

/** The hex value of a task's, project's or goal's colour; the colour of its device calendar comes first. */
export function taskColorHex(color: string | null | undefined, nativeCalendarColor?: string | null): string {
  if (nativeCalendarColor) return nativeCalendarColor
  if (color?.startsWith('#')) return color
  return shadeHex(color ?? '') ?? '#3b82f6'
}

/** Frames are pale bands; as a line or an arc they take the -500 shade of their colour. */
export function frameColorHex(color = ''): string {
  const isFrameColor = frameColorPalette.some(frame => frame.class === color)
  return shadeHex(isFrameColor ? color.replace('-200', '-500') : color) ?? '#6366f1'
}
