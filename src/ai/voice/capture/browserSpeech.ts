/*
 * Captures speech with the browser's own recogniser. It collects results as they arrive and calls
 * `tell` with the words when recognition ends, fails or is stopped before it began. Only final
 * words count at a normal end; after a failure the unfinished ones are kept too.
 */
import { i18n } from '../../../core'
import { newCapture, type StartCapture, type VoiceFailure } from './capture'
import { speechRecognitionLocale } from './speechLocale'

/** Without HTTPS, every browser refuses. */
export const browserRecogniser = (): typeof SpeechRecognition | undefined =>
  globalThis.isSecureContext ? (globalThis.SpeechRecognition ?? globalThis.webkitSpeechRecognition) : undefined

/**
 * Errors without a message of their own keep the browser's code beside a general message.
 */
function failureOf(error: string): VoiceFailure {
  if (error === 'not-allowed' || error === 'service-not-allowed') return { message: 'voice.micAccessDenied' }
  if (error === 'audio-capture') return { message: 'voice.micNotFound' }
  if (error === 'network') return { message: 'voice.speechServiceUnreachable' }
  return { message: 'voice.speechRecognitionError', error }
}

/**
 * "buy" and then "buy milk" gives "buy milk", as the second begins with the first; "buy milk" and
 * then " and" gives "buy milk and".
 */
const joined = (results: SpeechRecognitionResult[]) =>
  results
    .map(result => result[0]?.transcript ?? '')
    // On Android, each final result repeats those before it.
    .reduce((text, next) => (next.startsWith(text) ? next : text + next), '')

export const listenInBrowser: StartCapture = onOpen =>
  newCapture(tell => {
    // Needs a browser for which `browserRecogniser` returns a constructor; the cast only quiets
    // the type.
    const Recogniser = browserRecogniser() as typeof SpeechRecognition
    const recogniser = new Recogniser()
    recogniser.lang = speechRecognitionLocale(i18n.resolvedLanguage ?? 'en', navigator.language)
    recogniser.continuous = true
    recogniser.interimResults = true

    let isOpen = false
    let results: SpeechRecognitionResult[] = []
    const finalWords = () => joined(results.filter(result => result.isFinal))
    recogniser.onstart = () => {
      isOpen = true
      onOpen()
    }
    recogniser.onresult = event => {
      // Each event carries all results of the session so far, so the list is replaced and not
      // added to.
      results = [...event.results]
    }
    recogniser.onerror = ({ error }) => {
      // Silence is no failure: the end follows.
      if (error === 'no-speech' || error === 'aborted') return
      const unsure = results.filter(result => !result.isFinal)
      tell({ words: `${finalWords()}${joined(unsure)}`, failure: failureOf(error) })
    }
    recogniser.onend = () => tell({ words: finalWords() })

    try {
      // `start` can throw at once instead of sending an error event; without the `catch`, the
      // capture would never be told of it.
      recogniser.start()
    } catch (error) {
      tell({ failure: { message: 'voice.speechRecognitionError', error: (error as Error).message } })
    }
    return {
      stop() {
        // Nothing is told yet: the recogniser may still finish its last words, and `onend` then
        // reports them.
        if (isOpen) return recogniser.stop()
        // While the browser still asks, nothing can have been said.
        recogniser.abort()
        tell({})
      },
      cancel: () => recogniser.abort(),
    }
  })
