import type { LedgerDatabase } from './ledgerDatabase'

// The window's way to the ledger's database, which works in a thread of its own.

export type Question = [name: keyof LedgerDatabase, ...values: unknown[]]
export type Answer = { value: unknown } | { error: string }

let thread: Worker | undefined

function startThread(): Worker {
  const worker = new Worker(new URL('./ledgerWorker.ts', import.meta.url), { type: 'module' })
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
    worker.postMessage(question, [port2])
  })
}

async function askHere([name, ...values]: Question): Promise<unknown> {
  const { ledgerDatabase } = await import('./ledgerDatabase')
  return (ledgerDatabase[name] as (...values: unknown[]) => unknown)(...values)
}

const ask = typeof Worker === 'undefined' ? askHere : askThread

export const ledgerThread = new Proxy({} as LedgerDatabase, {
  get:
    (_, name: keyof LedgerDatabase) =>
    (...values: unknown[]) =>
      ask([name, ...values]),
})
