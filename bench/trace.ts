import type { Browser } from '@playwright/test'

// Times are the work of the page's thread between the page's own marks. Waiting for the next frame is not in them, nor
// what the machine does for others meanwhile. But the browser slows a page by making its thread spin for a multiple of the
// time that has passed on the wall: on a busy machine, slowed figures come out higher than four times the others.

interface TraceEvent {
  name: string
  /** On the wall's clock, in microseconds. */
  ts: number
  pid: number
  tid: number
  /** The thread's own clock and, for a task, how long it ran on it; in microseconds. */
  tts?: number
  tdur?: number
  args?: {
    /** Who has asked for the task. */
    src_func?: string
    chrome_mojo_event_info?: { watcher_notify_interface_tag?: string; mojo_interface_tag?: string }
  }
}

/** One thing that a user did. Times are in milliseconds, without the local store's own writes. */
export interface Step {
  name: string
  /** From the input to the frame that shows it. */
  painted: number
  /** With the work that follows. */
  whole: number
  /** The longest of its frames: all work from the end of one frame to the end of the next. */
  frame: number
  /** What the store's own writes took beside that. */
  store: number
  writes: number
  components: number
}

interface Span {
  from: number
  to: number
}

/** What the probe has marked of one step. */
const noMarks = (name: string) => ({ name, inputs: [] as number[], writes: [] as Span[], components: 0 })
type Marks = ReturnType<typeof noMarks>

const timeWithin = (spans: Span[], { from, to }: Span) =>
  spans.reduce((sum, span) => sum + Math.max(0, Math.min(to, span.to) - Math.max(from, span.from)), 0) / 1000

/** What promises have left to do may follow a task as a piece of its own. */
const taskNames = ['ThreadControllerImpl::RunTask', 'BlinkScheduler_PerformMicrotaskCheckpoint']
const isTask = ({ name }: TraceEvent) => taskNames.includes(name)

const isMark = ({ name }: TraceEvent) => name.startsWith('bench ')

/** The second half of a write: the browser hands the old and the new text back to its store in the page. */
const isEchoOfWrite = ({ args }: TraceEvent) =>
  args?.chrome_mojo_event_info?.mojo_interface_tag === 'blink.mojom.StorageAreaObserver'

/** What the benchmark itself says to the page. Inputs come another way. */
const isRemoteControl = ({ args }: TraceEvent) =>
  args?.chrome_mojo_event_info?.mojo_interface_tag === 'blink.mojom.DevToolsSession'

/** The task that ends a frame: animation callbacks, style, layout, paint. */
const isRendering = ({ args }: TraceEvent) => args?.src_func === 'ScheduledActionSendBeginMainFrame'

const spanOf = ({ tts = 0, tdur = 0 }: TraceEvent): Span => ({ from: tts, to: tts + tdur })

function stepsOfThread(events: TraceEvent[]): Step[] {
  const tasks: Span[] = []
  for (const span of events.filter(isTask).map(spanOf)) {
    // A task within a task counts once.
    if (span.from >= (tasks.at(-1)?.to ?? 0)) tasks.push(span)
  }
  if (tasks.length === 0) throw new Error('This browser does not tell the time of its threads')
  const taskAt = (time: number) => tasks.findLast(task => task.from <= time)
  // Its task does nothing else: no script runs. One can bring several.
  const echoes = [...new Set(events.filter(isEchoOfWrite).flatMap(({ tts = 0 }) => taskAt(tts) ?? []))]
  const remoteControl = events.filter(isRemoteControl).map(spanOf)
  const frameEnds = events.filter(isRendering).map(event => spanOf(event).to)

  function measured({ name, inputs, writes, components }: Marks, settled: number): Step {
    const [first, last] = [inputs[0], inputs.at(-1)]
    if (!first || !last) throw new Error(`No input has reached the page: ${name}`)
    const painted = frameEnds.find(end => end > last)
    if (!painted) throw new Error(`No frame has followed the input: ${name}`)
    // Finding the element under the pointer comes before the first listener.
    const from = taskAt(first)?.from ?? first
    const inStore = (span: Span) => timeWithin([...writes, ...echoes], span)
    const work = (span: Span) => timeWithin(tasks, span) - timeWithin(remoteControl, span) - inStore(span)
    const ends = [...frameEnds.filter(end => end > from && end < settled), settled]
    return {
      name,
      painted: work({ from, to: painted }),
      whole: work({ from, to: settled }),
      frame: Math.max(...ends.map((to, index) => work({ from: ends[index - 1] ?? from, to }))),
      store: inStore({ from, to: settled }),
      writes: writes.length,
      components,
    }
  }

  const steps: Step[] = []
  let marks = noMarks('')
  let writeStart = 0
  for (const { name, tts = 0 } of events) {
    const [, mark, value = ''] = name.match(/^bench (\w+) ?(.*)/) ?? []
    if (mark === 'begin') marks = noMarks(value)
    if (mark === 'input') marks.inputs.push(tts)
    if (mark === 'write') writeStart = tts
    if (mark === 'written') marks.writes.push({ from: writeStart, to: tts })
    if (mark === 'drawn') marks.components += Number(value)
    if (mark !== 'settled' || !marks.name) continue
    steps.push(measured(marks, tts))
    marks = noMarks('')
  }
  return steps
}

/** The steps that are taken while `run` runs. */
export async function traceSteps(browser: Browser, run: () => Promise<unknown>): Promise<Step[]> {
  await browser.startTracing(undefined, { categories: ['blink.user_timing', 'toplevel'] })
  await run()
  const { traceEvents }: { traceEvents: TraceEvent[] } = JSON.parse(String(await browser.stopTracing()))
  const events = traceEvents
    .filter(event => isTask(event) || isMark(event) || isEchoOfWrite(event) || isRemoteControl(event))
    .sort((a, b) => (a.tts ?? 0) - (b.tts ?? 0))
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`
  const threads = new Set(events.filter(isMark).map(threadOf))
  return [...threads].flatMap(thread => stepsOfThread(events.filter(event => threadOf(event) === thread)))
}

/** How many frames the page has painted between its marks "rest" and "stir", while `run` ran. */
export async function countPaintsAtRest(browser: Browser, run: () => Promise<unknown>): Promise<number> {
  await browser.startTracing(undefined, { categories: ['blink.user_timing', 'devtools.timeline'] })
  await run()
  const { traceEvents }: { traceEvents: TraceEvent[] } = JSON.parse(String(await browser.stopTracing()))
  let isResting = false
  let paints = 0
  for (const { name } of traceEvents.sort((a, b) => a.ts - b.ts)) {
    if (name === 'bench rest' || name === 'bench stir') isResting = name === 'bench rest'
    else if (name === 'Paint' && isResting) paints++
  }
  return paints
}
