import { ledgerDatabase } from './ledgerDatabase'
import type { Answer, Question } from './ledgerThread'

self.onmessage = async ({ data: [name, ...values], ports }: MessageEvent<Question>) => {
  const ask = ledgerDatabase[name] as (...values: unknown[]) => Promise<unknown>
  const answer: Answer = await ask(...values).then(
    value => ({ value }),
    error => ({ error: String(error?.message ?? error) }),
  )
  ports[0]?.postMessage(answer)
}
