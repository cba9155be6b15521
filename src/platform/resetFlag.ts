import { lazily } from '../lib/lazily'

// Set while everything on this device is being erased, in every window and worker of the page, until they begin afresh.
// Nothing may be saved or synced meanwhile, or the erased data would come back.

type News = 'begun' | 'over' | 'has it begun?'

let resetting: 'here' | 'elsewhere' | null = null
const others = lazily(() => new BroadcastChannel('tolvane-reset'))
const tell = (news: News) => others().postMessage(news)
const tellEnd = () => tell('over')

export const isResetInProgress = () => resetting !== null

export function startReset(): void {
  resetting = 'here'
  tell('begun')
  // However a reset ends, it ends with the page that has begun it.
  globalThis.addEventListener?.('pagehide', tellEnd)
}

/** Has this window or worker take part in what another window begins, or has begun already. */
export function followResets(hear: { begun?(): void; over?(): void } = {}): void {
  others().addEventListener('message', ({ data }: MessageEvent<News>) => {
    if (data === 'has it begun?') return void (resetting === 'here' && tell('begun'))
    if (resetting === 'here') return
    resetting = 'elsewhere'
    hear[data]?.()
  })
  tell('has it begun?')
}
