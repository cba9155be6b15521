import { createParser } from 'eventsource-parser'
import { isMap } from '../../lib/isMap'

/** Says that rows of an app have changed; without an app, those of any. It carries no data. */
export interface VaultEvent {
  seq: number
  app?: string
}

function readEvent(text: string): VaultEvent | null {
  try {
    const event: unknown = JSON.parse(text)
    if (!isMap(event) || typeof event.seq !== 'number') return null
    return { seq: event.seq, app: typeof event.app === 'string' ? event.app : undefined }
  } catch {
    return null
  }
}

/** Takes the text of a stream, in pieces of any size. */
export function createEventReader(onEvent: (event: VaultEvent) => void) {
  const parser = createParser({
    onEvent({ data }) {
      const event = readEvent(data)
      if (event) onEvent(event)
    },
  })
  return (text: string) => parser.feed(text)
}
