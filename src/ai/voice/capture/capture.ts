// What the four ways to hear somebody have in common.

export interface VoiceFailure {
  message:
    | 'voice.micAccessDenied'
    | 'voice.micAccessDeniedBrave'
    | 'voice.micError'
    | 'voice.micNotFound'
    | 'voice.speechRecognitionError'
    | 'voice.speechServiceUnreachable'
    | 'voice.transcriptionFailed'
  error?: string
}

/** What a capture came to: nothing, when nothing was said. */
export interface Heard {
  /** Of a recogniser that has failed, the words until then. */
  words?: string
  /** To be transcribed. */
  recording?: Blob
  failure?: VoiceFailure
}

export interface Capture {
  heard: Promise<Heard>
  /** What was said until now counts. */
  stop(): void
  /** Nothing of it counts, and the microphone is off when this returns. */
  cancel(): void
}

/** `onOpen` is called once the microphone is on. */
export type StartCapture = (onOpen: () => void) => Capture

/** Only the first thing that is told counts, and nothing once it is called off. */
export function newCapture(begin: (tell: (heard: Heard) => void) => Omit<Capture, 'heard'>): Capture {
  let ends: Omit<Capture, 'heard'> | undefined
  let isCalledOff = false
  const heard = new Promise<Heard>(resolve => {
    ends = begin(outcome => {
      if (!isCalledOff) resolve(outcome)
    })
  })
  return {
    heard,
    stop: () => ends?.stop(),
    cancel() {
      isCalledOff = true
      ends?.cancel()
    },
  }
}

/** Shells answer "ok", JSON text of {`error`}, or an error in plain words. */
export function errorOfShell(answer: unknown): string | undefined {
  try {
    const error: unknown = JSON.parse(String(answer))?.error
    return error ? String(error) : undefined
  } catch {
    return String(answer ?? '') || undefined
  }
}
