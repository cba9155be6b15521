import { breathe } from './pageTime'
import { installNewerFunctions, installRandomUuid } from './platformShims'

// Work in a thread of its own, so that no picture waits for it.

type Question = [name: string, ...values: unknown[]]
type Answer = { value: unknown } | { error: string }

const call = (operations: object, [name, ...values]: Question) =>
  (operations as Record<string, (...values: unknown[]) => Promise<unknown>>)[name]?.(...values) ??
  Promise.reject(new Error(`Unknown operation: ${name}`))

/** The operations that the thread's own module answers with. Where there are no threads, `load` fetches them into the page. */
export function inThread<Operations extends object>(start: () => Worker, load: () => Promise<Operations>): Operations {
  let thread: Worker | undefined

  function startThread(): Worker {
    const worker = start()
    worker.addEventListener('error', () => {
      thread = undefined
    })
    return worker
  }

  function askThread(question: Question): Promise<unknown> {
    thread ??= startThread()
    const worker = thread
    const { port1, port2 } = new MessageChannel()
    return new Promise((resolve, reject) => {
      /** The file of the thread could not be fetched. */
      const fail = () => reject(new Error('storageThread'))
      worker.addEventListener('error', fail)
      port1.onmessage = ({ data }: MessageEvent<Answer>) => {
        worker.removeEventListener('error', fail)
        port1.close()
        if ('error' in data) reject(new Error(data.error))
        else resolve(data.value)
      }
      worker.postMessage(question, [port2, ...question.filter(value => value instanceof MessagePort)])
    })
  }

  const askHere = async (question: Question) => call(await load(), question)
  const ask = typeof Worker === 'undefined' ? askHere : askThread

  return new Proxy({} as Operations, {
    get:
      (_, name: string) =>
      (...values: unknown[]) =>
        ask([name, ...values]),
  })
}

/** Answers the page, in a thread's own module. */
export function answerWith(operations: object): void {
  // Those of the page aren't there.
  installRandomUuid()
  installNewerFunctions()
  self.onmessage = async ({ data, ports }: MessageEvent<Question>) => {
    const answer: Answer = await call(operations, data).then(
      value => ({ value }),
      error => ({ error: String(error?.message ?? error) }),
    )
    ports[0]?.postMessage(answer)
  }
}

const pieceLength = 100_000

/** For an operation that takes long texts: copied at once, years of plans would hold up the picture. */
export function inPieces(texts: Record<string, string>): MessagePort {
  const { port1, port2 } = new MessageChannel()
  async function send() {
    for (const [key, text] of Object.entries(texts)) {
      for (let at = 0; at <= text.length; at += pieceLength) {
        await breathe()
        port1.postMessage([key, text.slice(at, at + pieceLength)])
      }
    }
    port1.postMessage(null)
  }
  send()
  return port2
}

export const fromPieces = (port: MessagePort): Promise<Record<string, string>> =>
  new Promise(resolve => {
    const texts: Record<string, string> = {}
    port.onmessage = ({ data }: MessageEvent<[key: string, piece: string] | null>) => {
      if (data) {
        texts[data[0]] = (texts[data[0]] ?? '') + data[1]
      } else {
        port.close()
        resolve(texts)
      }
    }
  })
