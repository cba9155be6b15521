/** A request of a device whose token is known, for the account that the token belongs to. */
export interface Call {
  method: string
  /** Its decoded pieces: an id may hold any character. */
  path: string[]
  query: URLSearchParams
  body: Record<string, unknown>
  account: string
  device: number
}

interface Answer {
  body: object
  /** What the devices of the account hear of it. */
  event?: ChangeEvent
}

export interface ChangeEvent {
  seq: number
  app: string
}

/** Answers the requests of its subject, and nothing to others. */
export type Service = (call: Call) => Answer | undefined

export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly details?: object,
  ) {
    super(message)
  }
}

export function textOf(value: unknown, name: string): string {
  if (typeof value !== 'string' || value === '') throw new Refusal(400, `${name} must be a text`)
  return value
}

export function listOf(value: unknown, name: string): Record<string, unknown>[] {
  if (!Array.isArray(value) || !value.every(item => item && typeof item === 'object'))
    throw new Refusal(400, `${name} must be a list of records`)
  return value
}

/** No date is later, and no number of the sequence higher. */
export const latestNumber = 8.64e15

/** A time in milliseconds, or a number of the sequence, which follows the time. */
export function numberOf({ query }: Call, name: string, missing: number): number {
  const text = query.get(name)
  const value = text === null ? missing : Number(text)
  if (!Number.isInteger(value) || value < 0 || value > latestNumber)
    throw new Refusal(400, `${name} must be a whole number`)
  return value
}
