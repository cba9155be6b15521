import { newCapture, type StartCapture, type VoiceFailure } from './capture'

/** Safari knows only the last. */
const types = ['audio/webm;codecs=opus', 'audio/webm', 'audio/mp4']

export const canRecordInPage = () => Boolean(globalThis.MediaRecorder && navigator.mediaDevices?.getUserMedia)

function failureOf({ name, message }: Error): VoiceFailure {
  if (name === 'NotAllowedError')
    return { message: 'brave' in navigator ? 'voice.micAccessDeniedBrave' : 'voice.micAccessDenied' }
  // The second is how Safari says it.
  return name === 'NotFoundError' || name === 'OverconstrainedError'
    ? { message: 'voice.micNotFound' }
    : { message: 'voice.micError', error: message }
}

export const recordInPage: StartCapture = onOpen =>
  newCapture(tell => {
    let isOver = false
    let microphone: MediaStream | undefined
    let recorder: MediaRecorder | undefined

    function close() {
      isOver = true
      for (const track of microphone?.getTracks() ?? []) track.stop()
    }

    function stop() {
      if (recorder?.state === 'recording') recorder.stop()
    }

    async function record() {
      microphone = await navigator.mediaDevices.getUserMedia({ audio: true })
      // Seconds may lie between the question and its answer.
      if (isOver) return close()
      const chunks: Blob[] = []
      const mimeType = types.find(type => MediaRecorder.isTypeSupported(type))
      const running = new MediaRecorder(microphone, { mimeType })
      running.ondataavailable = ({ data }) => chunks.push(data)
      running.onstop = () => {
        close()
        tell({ recording: new Blob(chunks, { type: running.mimeType || 'audio/webm' }) })
      }
      // The microphone has gone by itself, which not every browser tells its recorder: what was said until then counts.
      for (const track of microphone.getTracks()) track.onended = stop
      running.start()
      recorder = running
      onOpen()
    }
    record().catch(error => {
      close()
      console.error('Microphone error:', error)
      tell({ failure: failureOf(error) })
    })

    return {
      stop() {
        stop()
        if (!recorder) tell({})
        close()
      },
      cancel: close,
    }
  })
