/** What is compared, and what it is compared with: ten years with new, or this planner with a library. */
export type Pair = [base: number, measured: number]

interface Figures {
  full: Pair
  slowed?: Pair
}

export interface Limit {
  text: string
  holds(figures: Figures): boolean
}

export interface Line extends Figures {
  name: string
  limits: Limit[]
}

const ratioOf = ([base, measured]: Pair) => (measured === base ? 1 : measured / base)

export const ratioUnder = (most: number): Limit => ({
  text: `ratio < ${most}`,
  holds: ({ full, slowed = full }) => ratioOf(full) < most && ratioOf(slowed) < most,
})

export const fullRatioUnder = (most: number): Limit => ({
  text: `full ratio < ${most}`,
  holds: ({ full }) => ratioOf(full) < most,
})

export const addedUnder = (most: number): Limit => ({
  text: `full + < ${most}`,
  holds: ({ full: [base, measured] }) => measured - base < most,
})

export const under = (most: number, speed: keyof Figures): Limit => ({
  text: `${speed} < ${most}`,
  holds: figures => figures[speed]?.every(value => value < most) ?? false,
})

export const sum = (values: number[]) => values.reduce((total, value) => total + value, 0)
export const mean = (values: number[]) => sum(values) / values.length
export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? Number.NaN

const number = (value: number) => String(Number(value.toPrecision(3)))
const cells = (pair?: Pair) => (pair ? [...pair, ratioOf(pair)].map(number) : ['', '', ''])

export const missedLimits = (lines: Line[]) => lines.flatMap(line => line.limits.filter(limit => !limit.holds(line)))

/** In Markdown. */
export function tableText(lines: Line[]): string {
  const head = ['ms, unless named', 'new', 'ten years', 'ratio', 'new ×4', 'ten years ×4', 'ratio', 'limits']
  const rows = lines.map(line => [
    line.name,
    ...cells(line.full),
    ...cells(line.slowed),
    line.limits.map(limit => `${limit.text} ${limit.holds(line) ? 'held' : 'MISSED'}`).join(', '),
  ])
  const widths = head.map((_, column) => Math.max(...[head, ...rows].map(row => row[column]?.length ?? 0)))
  const isText = (column: number) => column === 0 || column === head.length - 1
  const padded = (cell: string, column: number) => cell[isText(column) ? 'padEnd' : 'padStart'](widths[column] ?? 0)
  return [head, widths.map(width => '-'.repeat(width)), ...rows]
    .map(row => `| ${row.map(padded).join(' | ')} |`)
    .join('\n')
}
