import { randomUUID } from 'node:crypto'
import type { ServerResponse } from 'node:http'
import type { McpAnswer, McpMethod, McpRequest, McpResponse } from '../../src/mcp/protocol'
import type { BridgeNews } from '../../src/platform/assistantServer'

/** A page that is there takes a request within milliseconds. One that the browser has put to sleep is as good as closed. */
const takenWithinMs = 3000
const answeredWithinMs = 60_000
/** The planner may be reloading: what it has changed stands, and it tells so once it is back. */
const backWithinMs = 20_000

/** Why there is no answer: nobody has taken the request, or somebody has, and may have carried it out. */
export class NoAnswer extends Error {
  constructor(readonly wasTaken: boolean) {
    super(wasTaken ? 'the planner has not answered in time' : 'the planner is not open')
  }
}

interface Asked {
  request: McpRequest
  wasTaken: boolean
  isLate: boolean
  timer?: NodeJS.Timeout
  resolve(answer: McpAnswer): void
  reject(reason: NoAnswer): void
}

interface Options {
  /** What a line begins with. */
  present(): BridgeNews
  /** Hears each answer once, also one for which nobody waits any more. */
  onAnswer(answer: McpAnswer): void
}

/** Hands requests to the planner's page, which can't be called: it keeps a line open and fetches them. */
export function createPageLine({ present, onAnswer }: Options) {
  const asked = new Map<string, Asked>()
  let line: ServerResponse | undefined

  const tell = (news: BridgeNews) => line?.write(`${JSON.stringify(news)}\n`)

  function close() {
    line?.end()
    line = undefined
  }

  function waitFor(id: string, question: Asked, ms: number) {
    clearTimeout(question.timer)
    question.timer = setTimeout(() => {
      // What was taken can still be answered, and then belongs in the journal.
      question.isLate = true
      if (!question.wasTaken) asked.delete(id)
      question.reject(new NoAnswer(question.wasTaken))
    }, ms)
  }

  return {
    tell,
    close,
    isOpen: () => line !== undefined,
    /** The newest line counts: an older one may be a dead end. */
    open(response: ServerResponse) {
      close()
      line = response
      response.writeHead(200, { 'Content-Type': 'application/x-ndjson', 'Cache-Control': 'no-store' })
      tell(present())
      response.once('close', () => {
        if (line !== response) return
        line = undefined
        for (const [id, question] of asked)
          if (!question.isLate) waitFor(id, question, question.wasTaken ? backWithinMs : takenWithinMs)
      })
      // The page has what it has answered already, and says it again.
      for (const id of asked.keys()) tell({ request: id })
    },
    ask(method: McpMethod, params: object): Promise<McpAnswer> {
      const id = randomUUID()
      return new Promise((resolve, reject) => {
        const question: Asked = {
          request: { id, method, params: { ...params } },
          wasTaken: false,
          isLate: false,
          resolve,
          reject,
        }
        asked.set(id, question)
        waitFor(id, question, takenWithinMs)
        tell({ request: id })
      })
    },
    /** Null when nobody waits for it any more. */
    take(id: string): McpRequest | null {
      const question = asked.get(id)
      if (!question || question.isLate) return null
      question.wasTaken = true
      waitFor(id, question, answeredWithinMs)
      return question.request
    },
    answer({ id, ...answer }: McpResponse) {
      const question = asked.get(String(id))
      if (!question) return
      clearTimeout(question.timer)
      asked.delete(String(id))
      onAnswer(answer as McpAnswer)
      question.resolve(answer as McpAnswer)
    },
  }
}
