import i18n from 'i18next'
import type { Kind } from '../../lib/recordKinds'
import { AiError } from './request'

/** The first fenced block, or what lies between the outermost brackets. */
function findJson(reply: string): string | undefined {
  const fenced = /```(?:json)?([\s\S]*?)```/i.exec(reply)?.[1]
  if (fenced !== undefined) return fenced
  const spans = ['{}', '[]'].flatMap(([open = '', close = '']) => {
    const [start, end] = [reply.indexOf(open), reply.lastIndexOf(close)]
    return start >= 0 && end > start ? [[start, end] as const] : []
  })
  const [first] = spans.sort(([one], [other]) => one - other)
  return first && reply.slice(first[0], first[1] + 1)
}

/** The value in a reply that should be JSON alone, and often isn't. */
export function parseJsonReply(reply: string): unknown {
  const json = findJson(reply)
  if (json === undefined) throw new AiError(i18n.t('ai.errors.noJson'))
  try {
    return JSON.parse(json)
  } catch {
    throw new AiError(i18n.t('ai.errors.brokenJson'))
  }
}

export const unexpectedShape = () => new AiError(i18n.t('voice.aiUnexpectedShape'))

/** The value as the record that was asked for, without what can't be used of it. */
export function readReply<T>(kind: Kind<T>, value: unknown): T {
  const sound = kind(value)
  if (sound === undefined) throw unexpectedShape()
  return sound
}
