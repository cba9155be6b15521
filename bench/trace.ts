import type { Browser } from '@playwright/test'

// Times are the work of the page's thread between the page's own marks. Waiting for the next frame is not in them, nor
// what the machine does for others meanwhile.

interface TraceEvent {
  name: string
  pid: number
  tid: number
  /** The thread's own clock and, for a task, how long it ran on it; in microseconds. */
  tts?: number
  tdur?: number
  args?: { data?: { message?: string }; chrome_mojo_event_info?: { watcher_notify_interface_tag?: string } }
}

/** One thing that a user did. Times are in milliseconds, without the local store's own writes. */
export interface Step {
  name: string
  /** From the input to the frame that shows it. */
  painted: number
  /** With the work that follows. */
  whole: number
  /** What the store's own writes took beside that. */
  store: number
  writes: number
  components: number
}

interface Span {
  from: number
  to: number
}

const timeWithin = (spans: Span[], { from, to }: Span) =>
  spans.reduce((sum, span) => sum + Math.max(0, Math.min(to, span.to) - Math.max(from, span.from)), 0) / 1000

const taskName = 'ThreadControllerImpl::RunTask'

/** The second half of a write: the browser hands the old and the new text back to its store in the page. No script runs. */
const isEchoOfWrite = ({ args }: TraceEvent) =>
  args?.chrome_mojo_event_info?.watcher_notify_interface_tag === 'blink.mojom.StorageAreaObserver'

const spanOf = ({ tts = 0, tdur = 0 }: TraceEvent): Span => ({ from: tts, to: tts + tdur })

function stepsOfThread(events: TraceEvent[]): Step[] {
  const tasks: Span[] = []
  for (const span of events.filter(({ name }) => name === taskName).map(spanOf)) {
    // A task within a task counts once.
    if (span.from >= (tasks.at(-1)?.to ?? 0)) tasks.push(span)
  }
  if (tasks.length === 0) throw new Error('This browser does not tell the time of its threads')
  const echoes = events.filter(isEchoOfWrite).map(spanOf)
  const steps: Step[] = []
  const begin = (name: string) => ({ name, input: 0, painted: 0, writes: [] as Span[], components: 0 })
  let step = begin('')
  let writeStart = 0
  for (const { args, tts = 0 } of events) {
    const [, mark, value = ''] = args?.data?.message?.match(/^bench (\w+) ?(.*)/) ?? []
    if (mark === 'begin') step = begin(value)
    if (mark === 'input') step.input ||= tts
    if (mark === 'painted') step.painted = tts
    if (mark === 'write') writeStart = tts
    if (mark === 'written') step.writes.push({ from: writeStart, to: tts })
    if (mark === 'drawn') step.components += Number(value)
    if (mark !== 'settled' || !step.name) continue
    const { name, input: from, writes, components } = step
    if (!from || !step.painted) throw new Error(`No input has reached the page: ${name}`)
    const inStore = (to: number) => timeWithin([...writes, ...echoes], { from, to })
    const work = (to: number) => timeWithin(tasks, { from, to }) - inStore(to)
    steps.push({
      name,
      painted: work(step.painted),
      whole: work(tts),
      store: inStore(tts),
      writes: writes.length,
      components,
    })
    step = begin('')
  }
  return steps
}

/** The steps that are taken while `run` runs. */
export async function traceSteps(browser: Browser, run: () => Promise<unknown>): Promise<Step[]> {
  await browser.startTracing(undefined, { categories: ['devtools.timeline', 'toplevel'] })
  await run()
  const { traceEvents }: { traceEvents: TraceEvent[] } = JSON.parse(String(await browser.stopTracing()))
  const events = traceEvents
    .filter(event => event.name === taskName || event.name === 'TimeStamp' || isEchoOfWrite(event))
    .sort((a, b) => (a.tts ?? 0) - (b.tts ?? 0))
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`
  const threads = new Set(events.filter(({ name }) => name === 'TimeStamp').map(threadOf))
  return [...threads].flatMap(thread => stepsOfThread(events.filter(event => threadOf(event) === thread)))
}
