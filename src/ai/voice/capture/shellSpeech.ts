import { desktopBridge, phoneBridge, type SpeechEvent } from '../../../platform/bridges'
import { errorOfShell, newCapture, type StartCapture, type VoiceFailure } from './capture'

/** The recogniser of a phone, else that of the desktop shell: both send their words to `__speechEvent`. */
function speechSource() {
  const phone = phoneBridge()
  if (phone) {
    return {
      isSupported: () => String(phone.supportsSpeechRecognition?.()) === 'true',
      start: () => phone.startSpeechRecognition?.(),
      stop: () => phone.stopSpeechRecognition?.(),
      cancel: () => phone.cancelSpeechRecognition?.(),
    }
  }
  const speech = desktopBridge()?.speech
  return {
    isSupported: () => Boolean(speech?.supported),
    start() {
      speech?.start?.()
      return 'ok'
    },
    stop: () => speech?.stop?.(),
    cancel: () => speech?.cancel?.(),
  }
}

export function hasShellSpeech(): boolean {
  try {
    return speechSource().isSupported()
  } catch {
    return false
  }
}

let hear: ((event: SpeechEvent) => void) | undefined
let isDesktopJoined = false

/** Takes what the shells hear, as long as somebody may speak. Returns the function that ends it. */
export function openSpeechEvents(): () => void {
  globalThis.__speechEvent = event => hear?.(typeof event === 'string' ? JSON.parse(event) : event)
  const { onEvent } = desktopBridge()?.speech ?? {}
  // The desktop shell gives no way to end it.
  if (onEvent && !isDesktopJoined) onEvent(event => globalThis.__speechEvent?.(event))
  isDesktopJoined ||= Boolean(onEvent)
  return () => {
    globalThis.__speechEvent = undefined
  }
}

/** A shell that is silent for so long after a stop has finished. */
const patienceMs = 10_000

export const listenInShell: StartCapture = onOpen =>
  newCapture(tell => {
    const source = speechSource()
    const failed = (error?: string): VoiceFailure => ({ message: 'voice.speechRecognitionError', error })
    let words = ''
    let isStopped = false
    let timer: ReturnType<typeof setTimeout> | undefined

    function end() {
      clearTimeout(timer)
      hear = undefined
    }
    function waitForEnd() {
      clearTimeout(timer)
      timer = setTimeout(() => {
        end()
        tell({ words })
        // Its last words must not come in the middle of the next sentence.
        source.cancel()
      }, patienceMs)
    }
    hear = ({ status, text, message }) => {
      if (status === 'partial') {
        words = text ?? ''
        if (isStopped) waitForEnd()
      }
      if (status === 'final' || status === 'error') end()
      if (status === 'final') tell({ words: text ?? '' })
      if (status === 'error') tell({ words, failure: failed(message) })
    }

    try {
      const answer = source.start()
      if (answer === 'ok') onOpen()
      else throw new Error(errorOfShell(answer))
    } catch (error) {
      end()
      tell({ failure: failed((error as Error).message) })
    }
    return {
      stop() {
        isStopped = true
        waitForEnd()
        source.stop()
      },
      cancel() {
        end()
        source.cancel()
      },
    }
  })
