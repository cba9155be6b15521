/*
 * Records through the phone's bridge, whose calls answer at once: 'ok' after a start, a data URL
 * after a stop. Any other answer to these, or an error thrown, is told as a failure.
 */
import { fromBase64 } from '../../../lib/base64'
import { phoneBridge } from '../../../platform/bridges'
import { errorOfShell, type Heard, newCapture, type StartCapture } from './capture'

export const canRecordOnPhone = () => Boolean(phoneBridge()?.startRecording)

const failed = (error?: string): Heard => ({ failure: { message: 'voice.micError', error } })

/** The recording as a data URL, whose type is not to be trusted. */
function heardIn(answer: string | null | undefined): Heard {
  if (!answer?.startsWith('data:')) return failed(answer ? errorOfShell(answer) : undefined)
  // The data begins after the first comma, behind the type.
  const bytes = fromBase64(answer.slice(answer.indexOf(',') + 1))
  return { recording: new Blob([bytes], { type: 'audio/m4a' }) }
}

export const recordOnPhone: StartCapture = onOpen =>
  newCapture(tell => {
    const attempt = (action: () => void) => {
      try {
        action()
      } catch (error) {
        tell(failed((error as Error).message))
      }
    }
    attempt(() => {
      const answer = phoneBridge()?.startRecording?.()
      if (answer === 'ok') onOpen()
      else tell(failed(errorOfShell(answer)))
    })
    return {
      stop: () => attempt(() => tell(heardIn(phoneBridge()?.stopRecording?.()))),
      // Ends the recording like a stop, but drops the answer. `newCapture` has called it off
      // before, so even a failure counts no more.
      cancel: () => attempt(() => phoneBridge()?.stopRecording?.()),
    }
  })
