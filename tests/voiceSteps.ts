import type { Page } from '@playwright/test'
import { expect, guest } from './fixture'

const task = (id: string, title: string, fields: object) => ({
  id,
  title,
  duration: 30,
  color: 'bg-blue-500',
  ...fields,
})

/** A planner with some plans to speak of. */
export const plans = {
  ...guest,
  welcomeDismissed: 'true',
  gettingStartedDismissed: 'true',
  'dar-adarave-tasks': JSON.stringify([
    task('standup', 'Team standup #work', { date: '2026-03-11', startTime: '10:00' }),
    task('report', 'Write the report', { date: '2026-03-11', startTime: '14:00' }),
  ]),
  'dar-adarave-unscheduled': JSON.stringify([task('fence', 'Paint the fence', {})]),
}

/** A provider at this address, which also transcribes. */
export const withAi = (baseUrl: string) => ({
  'dar-adarave-ai-config': JSON.stringify({ enabled: true, provider: 'custom', baseUrl, model: 'small' }),
})

export const recordButton = (page: Page) => page.getByRole('button', { name: 'Hold Space or tap to record' })
export const textField = (page: Page) => page.getByRole('textbox', { name: /^Add (a task|or edit tasks)/ })

/** Opens the dialog by its key. */
export async function openVoice(page: Page) {
  await expect(page.locator('[data-task-id=report]').first()).toBeVisible()
  await page.keyboard.press('v')
  await expect(recordButton(page).or(textField(page))).toBeVisible()
}

interface Microphones {
  tracks: MediaStreamTrack[]
  /** Whether the browser still asks the user. */
  isAsking: boolean
  answer?(): void
}
declare const microphones: Microphones

/** Runs in the page: notes each microphone that it is given, and can put the browser's question off. */
export function noteMicrophones() {
  const noted: Microphones = { tracks: [], isAsking: false }
  Object.assign(window, { microphones: noted })
  const open = MediaDevices.prototype.getUserMedia
  MediaDevices.prototype.getUserMedia = async function (constraints) {
    if (noted.isAsking) await new Promise<void>(resolve => (noted.answer = resolve))
    const stream = await open.call(this, constraints)
    noted.tracks.push(...stream.getTracks())
    return stream
  }
}

/** To be called before the page opens. */
export const watchMicrophones = (page: Page) => page.addInitScript(noteMicrophones)

export const askFirst = (page: Page) =>
  page.evaluate(() => {
    microphones.isAsking = true
  })
export const answerQuestion = (page: Page) =>
  page.evaluate(() => {
    microphones.isAsking = false
    microphones.answer?.()
  })

/** Of all microphones so far, whether each one is on. */
export const trackStates = (page: Page) =>
  page.evaluate(() => microphones.tracks.map(({ readyState }) => readyState === 'live'))

/** A recogniser of the browser that says what the test has it say. */
export function standInRecogniser() {
  const recognisers: Recogniser[] = []
  class Recogniser extends EventTarget {
    lang = ''
    calls: string[] = []
    start() {
      recognisers.push(this)
      setTimeout(() => this.tell('start'))
    }
    stop() {
      this.calls.push('stop')
    }
    abort() {
      this.calls.push('abort')
    }
    tell(type: string, fields = {}) {
      const event = Object.assign(new Event(type), fields)
      ;(this as unknown as Record<string, (event: Event) => void>)[`on${type}`]?.(event)
    }
  }
  Object.assign(window, { SpeechRecognition: Recogniser, recognisers })
}

interface StandIn {
  lang: string
  calls: string[]
  tell(type: string, fields?: object): void
}
declare const recognisers: StandIn[]

/** Final words in order, the last ones perhaps still unsure. */
export const say = (page: Page, index: number, words: string[], unsure?: string) =>
  page.evaluate(
    ([at, finals, last]) => {
      const result = (transcript: string, isFinal: boolean) => Object.assign([{ transcript }], { isFinal })
      const results = [...finals.map(text => result(text, true)), ...(last ? [result(last, false)] : [])]
      recognisers[at]?.tell('result', { results })
    },
    [index, words, unsure] as const,
  )
export const tell = (page: Page, index: number, type: string, fields = {}) =>
  page.evaluate(([at, name, more]) => recognisers[at]?.tell(name, more), [index, type, fields] as const)
export const callsOf = (page: Page, index: number) => page.evaluate(at => recognisers[at]?.calls, index)
