import { readText, removeText, writeText } from '../../platform/localStore'
import { digestOf } from '../itemNames'

// Which to-dos were ticked or opened again, and their server has not answered yet: the page may close first.

interface Entry {
  /** Of the latest press: an answer to an earlier one leaves it. */
  id: string
  /** Tells servers apart, and is no address to be read. */
  server: string
}

interface UnansweredTick {
  tick: string
  /** Nobody has pressed again since, nor has another window taken it on. */
  isLatest(): boolean
  end(): void
}

export const unansweredTicksKey = 'dar-adarave-task-calendar-unanswered'

function read(): Record<string, Entry> {
  try {
    return JSON.parse(readText(unansweredTicksKey) ?? '{}')
  } catch {
    return {}
  }
}

function write(entries: Record<string, Entry>): void {
  try {
    if (Object.keys(entries).length === 0) removeText(unansweredTicksKey)
    else writeText(unansweredTicksKey, JSON.stringify(entries))
  } catch {
    // In a full store, a tick has only as long as the page.
  }
}

function unanswered(tick: string, id: string): UnansweredTick {
  const isLatest = () => read()[tick]?.id === id
  return {
    tick,
    isLatest,
    end() {
      const { [tick]: _, ...others } = read()
      if (isLatest()) write(others)
    },
  }
}

export function noteUnanswered(tick: string, address: string): UnansweredTick {
  const id = crypto.randomUUID()
  write({ ...read(), [tick]: { id, server: digestOf(address) } })
  return unanswered(tick, id)
}

/** Forgets those of any other server. */
export function unansweredTicks(address: string): UnansweredTick[] {
  const own = Object.entries(read()).filter(([, { server }]) => server === digestOf(address))
  write(Object.fromEntries(own))
  return own.map(([tick, { id }]) => unanswered(tick, id))
}
