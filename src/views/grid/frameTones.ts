/** Of each frame colour, the red, green and blue of its pale and of its strong tone. */
const tones: Partial<Record<string, [string, string]>> = {
  'bg-amber-200': ['253,230,138', '217,119,6'],
  'bg-green-200': ['167,243,208', '22,163,74'],
  'bg-blue-200': ['191,219,254', '37,99,235'],
  'bg-rose-200': ['254,205,211', '225,29,72'],
  'bg-purple-200': ['221,214,254', '147,51,234'],
  'bg-teal-200': ['153,246,228', '13,148,136'],
  'bg-orange-200': ['254,215,170', '234,88,12'],
}
const indigo: [string, string] = ['165,180,252', '79,70,229']

/** A time frame lies behind the tasks as a faint band with an edge. */
export function frameTones(color: string, darkMode: boolean): { fill: string; edge: string } {
  const [pale, strong] = tones[color] ?? indigo
  return darkMode
    ? { fill: `rgba(${pale},0.08)`, edge: `rgba(${pale},0.4)` }
    : { fill: `rgba(${pale},0.18)`, edge: `rgba(${strong},0.75)` }
}
