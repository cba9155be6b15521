// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defaultAiConfig } from '../../aiConfig'
import { listenInBrowser } from './browserSpeech'
import type { Heard } from './capture'
import { chooseCapture } from './chooseCapture'
import { recordInPage } from './pageRecorder'
import { recordOnPhone } from './phoneMicrophone'
import { listenInShell, openSpeechEvents } from './shellSpeech'
import { speechRecognitionLocale } from './speechLocale'

/**
 * Looks whether a capture has been heard without waiting for it: an outcome that is already there
 * wins the race, otherwise the text does. Awaiting an unfinished capture directly would hang the
 * test.
 */
const told = async (heard: Promise<Heard>) => Promise.race([heard, Promise.resolve().then(() => 'nothing yet')])

// `browserRecogniser` finds nothing outside a secure context, so each test starts in one; the row
// for plain HTTP overrides it.
beforeEach(() => void vi.stubGlobal('isSecureContext', true))
// The globals and the clock are shared by all tests here, so a stub or a fake timer left behind
// would reach the next one.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

it.each([
  ['de-AT', 'de', 'de-AT'],
  ['de-DE', 'de', 'en-US'],
  ['uk-UA', 'uk', 'uk'],
  ['zh-CN', 'zh-CN', 'zh-TW'],
  ['en-US', 'en', 'en-US@posix'],
])('listens in %s for %s in a browser in %s', (locale, language, browserLanguage) => {
  expect(speechRecognitionLocale(language, browserLanguage)).toBe(locale)
})

const transcribing = { ...defaultAiConfig, enabled: true, apiKey: 'k3y' }
/**
 * Lets the table name the expected function as text; the key "null" stands for no way to capture
 * at all.
 */
const ways = { recordInPage, recordOnPhone, listenInShell, listenInBrowser, null: null }
const page = { MediaRecorder: class {}, mediaDevices: { getUserMedia() {} } }
const phone = { TolvaneNative: { startRecording: () => 'ok', supportsSpeechRecognition: () => 'true' } }
/**
 * The bridge answers in text, and the text "false" is truthy in JavaScript, so a plain truth test
 * would take this phone for one that can listen.
 */
const deafPhone = { TolvaneNative: { supportsSpeechRecognition: () => 'false' } }
const desktop = { DesktopShellBridge: { speech: { supported: true } } }
const browser = { webkitSpeechRecognition: class {} }

// The rows fix the order of choice. A provider that transcribes gets a recording, from the page or
// else from the phone, and only without either does a recogniser listen. Otherwise the shell's
// recogniser comes before the browser's.
it.each<[keyof typeof ways, string, object, object]>([
  ['recordInPage', 'a provider that transcribes', transcribing, { ...page, ...desktop, ...browser }],
  ['recordOnPhone', 'the same on a phone', transcribing, { ...page, ...phone }],
  ['listenInShell', 'the same where the page cannot record', transcribing, phone],
  [
    'listenInBrowser',
    'a provider that only reads',
    { ...transcribing, provider: 'anthropic' },
    { ...page, ...browser },
  ],
  ['listenInBrowser', 'AI without a key', { ...transcribing, apiKey: '' }, { ...page, ...browser }],
  ['listenInShell', 'no AI in the desktop shell', {}, { ...page, ...desktop, ...browser }],
  ['listenInBrowser', 'no AI on a phone without a recogniser', {}, { ...page, ...deafPhone, ...browser }],
  ['null', 'no AI over plain HTTP', {}, { ...browser, isSecureContext: false }],
  ['null', 'nothing at all', transcribing, {}],
])('chooses %s for %s', (way, _, config, { mediaDevices, ...globals }: { mediaDevices?: object }) => {
  // Cleared first, so that nothing from the test environment or the machine counts, only what the
  // row provides.
  for (const name of ['MediaRecorder', 'SpeechRecognition', 'webkitSpeechRecognition']) vi.stubGlobal(name, undefined)
  for (const [name, value] of Object.entries(globals)) vi.stubGlobal(name, value)
  // Replaced as a whole: a row without `mediaDevices` leaves it undefined, as on a page that
  // cannot reach a microphone.
  vi.stubGlobal('navigator', { mediaDevices, language: 'en' })
  expect(chooseCapture({ ...defaultAiConfig, ...config })).toBe(ways[way])
})

type Recogniser = Record<'onstart' | 'onend', () => void> & Record<'onresult' | 'onerror', (event: object) => void>

// Each row starts from the same three results and differs only in how the session ends.
it.each<[string, Heard, (recogniser: Recogniser) => void]>([
  ['keeps only what is final', { words: 'buy milk' }, ({ onend }) => onend()],
  [
    'takes silence for the end',
    { words: 'buy milk' },
    ({ onerror, onend }) => {
      onerror({ error: 'no-speech' })
      onend()
    },
  ],
  [
    'loses nothing by a failure',
    { words: 'buy milk and', failure: { message: 'voice.micNotFound' } },
    ({ onerror }) => onerror({ error: 'audio-capture' }),
  ],
])("the browser's recogniser %s", async (_, outcome, finish) => {
  let recogniser: Recogniser | undefined
  vi.stubGlobal(
    'SpeechRecognition',
    class {
      start() {
        // `listenInBrowser` creates the recogniser itself, so the stub hands itself out when it is
        // started. By then the handlers are set, and the test can call them like a browser.
        recogniser = this as unknown as Recogniser
      }
    },
  )
  const { heard } = listenInBrowser(() => {})
  // Shaped like a real result: the first entry holds the transcript, and the array itself carries
  // `isFinal`.
  const result = (transcript: string, isFinal: boolean) => Object.assign([{ transcript }], { isFinal })
  // Android's final results repeat those before them.
  recogniser?.onresult({ results: [result('buy', true), result('buy milk', true), result(' and', false)] })
  // "buy" and "buy milk" are final, " and" is not. A normal end gives "buy milk", a failure "buy
  // milk and".
  if (recogniser) finish(recogniser)
  expect(await heard).toEqual(outcome)
})

it('a shell is heard only by the capture that it listens for, until it has been silent for ten seconds', async () => {
  vi.useFakeTimers()
  const cancel = vi.fn()
  const speech = { supportsSpeechRecognition: () => 'true', startSpeechRecognition: () => 'ok' }
  vi.stubGlobal('TolvaneNative', { ...speech, cancelSpeechRecognition: cancel })
  // Puts the global `__speechEvent` in place, through which the shell's events arrive; `say` has
  // nothing to call before this.
  const close = openSpeechEvents()
  const say = (event: object) => globalThis.__speechEvent?.(JSON.stringify(event))

  const first = listenInShell(() => {})
  first.cancel()
  expect(cancel).toHaveBeenCalledOnce()
  // Sent after `cancel` and before the next capture begins, so it belongs to nobody and must not
  // turn up in `second`.
  say({ status: 'final', text: 'too late' })
  const second = listenInShell(() => {})
  say({ status: 'partial', text: 'buy' })
  // From here silence counts. The words at 9 seconds start the ten seconds again, so at 18 seconds
  // the capture is still open, and it ends at 19 with the last partial text.
  second.stop()
  vi.advanceTimersByTime(9000)
  say({ status: 'partial', text: 'buy milk' })
  vi.advanceTimersByTime(9000)
  expect(await told(second.heard)).toBe('nothing yet')
  vi.advanceTimersByTime(1000)
  expect(await second.heard).toEqual({ words: 'buy milk' })
  // A cancelled capture is not settled, not even with empty words.
  expect(await told(first.heard)).toBe('nothing yet')

  const third = listenInShell(() => {})
  say({ status: 'partial', text: 'call' })
  // The words heard before the error must come back together with it.
  say({ status: 'error', message: 'no service' })
  const failure = { message: 'voice.speechRecognitionError', error: 'no service' }
  expect(await third.heard).toEqual({ words: 'call', failure })
  close()
  expect(globalThis.__speechEvent).toBeUndefined()
})

// An answer may be JSON with an error, plain text that is itself the error, JSON without one, or
// nothing. All four count as failures; the last two just have no reason to give.
it.each([
  ['{"error":"busy"}', 'busy'],
  ['No permission', 'No permission'],
  ['{}', undefined],
  [undefined, undefined],
])('a phone that answers %s has failed to record', async (answer, error) => {
  const failure = { message: 'voice.micError', error }
  vi.stubGlobal('TolvaneNative', { startRecording: () => answer })
  // The failure is known from the start alone, without a call to `stop`.
  expect(await recordOnPhone(() => {}).heard).toEqual({ failure })

  // Here the recording starts well and the same answer comes from stopping, which must lead to the
  // same failure.
  vi.stubGlobal('TolvaneNative', { startRecording: () => 'ok', stopRecording: () => answer })
  const capture = recordOnPhone(() => {})
  capture.stop()
  expect(await capture.heard).toEqual({ failure })
})
