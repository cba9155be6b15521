/** What is compared, and what it is compared with: ten years with new, or this planner with a library. */
export type Pair = [base: number, measured: number]

export type Speed = 'full' | 'slowed'
export const speedOf = (rate: number): Speed => (rate === 1 ? 'full' : 'slowed')

interface Figures {
  full: Pair
  slowed?: Pair
  /** How many times as long as on the machine of the limits a fixed piece of work took meanwhile. */
  machine?: Record<Speed, number>
}

export interface Limit {
  text: string
  /** That at which it looks, if not at both. */
  speed?: Speed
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
  speed: 'full',
  holds: ({ full }) => ratioOf(full) < most,
})

const onThisMachine = (ms: number, speed: Speed, { machine }: Figures) => ms * (machine?.[speed] ?? 1)

/** In milliseconds, as `under`: a machine half as fast may take twice as long. */
export const addedUnder = (most: number): Limit => ({
  text: `full + < ${most}`,
  speed: 'full',
  holds(figures) {
    const [base, measured] = figures.full
    return measured - base < onThisMachine(most, 'full', figures)
  },
})

export const under = (most: number, speed: Speed): Limit => ({
  text: `${speed} < ${most}`,
  speed,
  holds: figures => figures[speed]?.every(value => value < onThisMachine(most, speed, figures)) ?? false,
})

/** Of what is no time. */
export const fewerThan = (most: number): Limit => ({
  text: `full < ${most}`,
  holds: ({ full }) => full.every(value => value < most),
})

/** What the limits say of figures at one speed. */
export const answersTo = (limits: Limit[], pair: Pair, rate: number) =>
  limits
    .filter(({ speed }) => !speed || speed === speedOf(rate))
    .map(limit => limit.holds({ full: pair, slowed: pair }))

export const sum = (values: number[]) => values.reduce((total, value) => total + value, 0)
export const mean = (values: number[]) => sum(values) / values.length
export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? Number.NaN

const number = (value: number) => (Number.isNaN(value) ? '' : String(Number(value.toPrecision(3))))
const cells = (pair?: Pair) => (pair ? [...pair, ratioOf(pair)].map(number) : ['', '', ''])

export const missedLimits = (lines: Line[]) => lines.flatMap(line => line.limits.filter(limit => !limit.holds(line)))

/** In Markdown. */
export function tableText(lines: Line[]): string {
  const head = [
    'ms, unless named',
    'new',
    'ten years',
    'ratio',
    'new ×4',
    'ten years ×4',
    'ratio',
    'machine, ×4',
    'limits',
  ]
  const rows = lines.map(line => [
    line.name,
    ...cells(line.full),
    ...cells(line.slowed),
    line.machine ? Object.values(line.machine).map(number).join(', ') : '',
    line.limits.map(limit => `${limit.text} ${limit.holds(line) ? 'held' : 'MISSED'}`).join(', '),
  ])
  const widths = head.map((_, column) => Math.max(...[head, ...rows].map(row => row[column]?.length ?? 0)))
  const isText = (column: number) => column === 0 || column === head.length - 1
  const padded = (cell: string, column: number) => cell[isText(column) ? 'padEnd' : 'padStart'](widths[column] ?? 0)
  return [head, widths.map(width => '-'.repeat(width)), ...rows]
    .map(row => `| ${row.map(padded).join(' | ')} |`)
    .join('\n')
}
