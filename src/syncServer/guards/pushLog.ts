import { sameData } from '../../lib/canonicalJson'
import { readText } from '../../platform/localStore'

// What the log of sent rows tells. It names what people have typed, so it is written only where somebody looks for a fault.

export const isPushDebugOn = () => readText('tolvane-debug-push') === '1'

const mostLines = 15
const longestText = 100

function shortValueText(value: unknown): string {
  const text = typeof value === 'string' ? value : (JSON.stringify(value) ?? 'undefined')
  return text.length > longestText ? `${text.slice(0, longestText)}…` : text
}

const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

function* differences(before: unknown, after: unknown, path: string[] = []): Generator<string> {
  if (sameData(before, after)) return
  if (!isObject(before) || !isObject(after)) {
    yield `${path.join('.') || '(root)'}: ${shortValueText(before)} -> ${shortValueText(after)}`
    return
  }
  for (const key of Object.keys({ ...before, ...after })) yield* differences(before[key], after[key], [...path, key])
}

/** What differs between two values, in a line each. */
export function describeValueDiff(before: unknown, after: unknown): string[] {
  const lines: string[] = []
  for (const line of differences(before, after)) if (lines.push(line) === mostLines) break
  return lines
}
