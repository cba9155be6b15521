// Warns in the console when the page asks the server more often than any use of the planner needs.

const windowMs = 60_000
const softLimit = 300
const mostSamples = 20_000
const namedLabels = 3

let samples: { at: number; label: string }[] = []
let lastReportAt = Number.NEGATIVE_INFINITY

export function recordVaultRequest(label: string): void {
  const now = Date.now()
  // A clock that was set back leaves samples of times to come.
  const fromIndex = samples.findIndex(({ at }) => Math.abs(now - at) < windowMs)
  samples = fromIndex < 0 ? [] : samples.slice(Math.max(fromIndex, samples.length + 1 - mostSamples))
  samples.push({ at: now, label })
  if (samples.length <= softLimit || now - lastReportAt < windowMs) return
  lastReportAt = now
  const counts = new Map<string, number>()
  for (const sample of samples) counts.set(sample.label, (counts.get(sample.label) ?? 0) + 1)
  const top = [...counts].sort(([, one], [, other]) => other - one).slice(0, namedLabels)
  const named = top.map(entry => entry.join(' ')).join(', ')
  console.warn(
    `[vault] budget: ${samples.length} requests in the last minute (soft limit ${softLimit}) — top: ${named}`,
  )
}
