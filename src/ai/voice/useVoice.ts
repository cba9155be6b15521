/*
 * Takes what is said or typed through the steps from listening to a result that can be looked
 * over. `listen` starts a capture and hands what it heard to `take`, which passes a recording to
 * `transcribe` and words to `parse`; a transcription comes back through `take` as well. `step`
 * allows one such action at a time, and `life` holds what has to end with the component.
 */
import { useEffect, useMemo, useState } from 'react'
import { useAppContext, useBusyWhile, useCommands, useFeatureContext, useSharedState, useUnsentText } from '../../core'
import { desktopBridge } from '../../platform/bridges'
import { isTrayWindow } from '../../platform/trayWindow'
import { mayAskAi } from '../useAiConfig'
import type { Capture, Heard, VoiceFailure } from './capture/capture'
import { chooseCapture } from './capture/chooseCapture'
import { openSpeechEvents } from './capture/shellSpeech'
import { understand } from './parse/understand'
import type { VoiceResult } from './voiceTypes'

/** "asking": the browser asks whether it may listen. */
export type VoiceStep = 'ready' | 'asking' | 'recording' | 'transcribing' | 'parsing'

/**
 * After these failures the text field is opened even if no words are left.
 */
const onlyTypingHelps = new Set<VoiceFailure['message']>([
  'voice.speechServiceUnreachable',
  'voice.transcriptionFailed',
])

const fetchProviders = () => import('../providers/callAi')

/**
 * What is said or typed, until it is understood. All of it belongs to the component that calls this: when that goes, the
 * microphone is off, and no later answer counts. Only the text is there again the next time.
 */
export function useVoice() {
  const { listsNow } = useAppContext()
  const { aiConfig, aiConfigNow, isVisibleForUser } = useFeatureContext()
  const start = useMemo(() => chooseCapture(aiConfig), [aiConfig])
  const [text, setText] = useUnsentText('voice')
  // Text left from the last time opens the field at once, so that it can be seen.
  const [isTyping, setTyping] = useState(text.trim() !== '')
  const [step, setStep] = useSharedState<VoiceStep>('ready')
  const [failure, setFailure] = useState<VoiceFailure | null>(null)
  /** A recording whose words have not come yet. */
  const [recording, setRecording] = useState<Blob | null>(null)
  const [result, setResult] = useSharedState<VoiceResult | null>(null)
  const [life] = useState(() => ({ end: new AbortController(), capture: null as Capture | null }))
  // A recording without words and a result not yet dealt with count as busy too, since both would
  // be lost with the component.
  useBusyWhile(step !== 'ready' || recording !== null || result !== null)

  useEffect(() => {
    // Made anew each time the effect runs. In strict mode React cleans up and runs it again with
    // the same `life`, and an aborted controller would call off all later requests.
    life.end = new AbortController()
    const closeEvents = openSpeechEvents()
    return () => {
      life.end.abort()
      life.capture?.cancel()
      life.capture = null
      closeEvents()
    }
  }, [life])

  const { take, ...commands } = useCommands({
    async listen() {
      // Nothing is recorded while another step runs or a result still waits.
      if (!start || setStep.now() !== 'ready' || setResult.now()) return
      setFailure(null)
      setTyping(false)
      setStep('asking')
      // Without a network it could not be fetched at the end.
      if (mayAskAi(aiConfigNow(), 'voiceTaskInput')) fetchProviders().catch(() => {})
      const capture = start(() => setStep('recording'))
      life.capture = capture
      const heard = await capture.heard
      life.capture = null
      take(heard)
    },
    stop() {
      // Without a capture there is nothing to stop, so the calls for a hidden page may come at any
      // time.
      if (!life.capture) return
      setStep('transcribing')
      life.capture.stop()
    },

    take({ words = '', recording, failure }: Heard) {
      // Comes first, because `transcribe` and `parse` return at once in any other step.
      setStep('ready')
      const heard = words.trim()
      if (heard) setText(heard)
      // A recording that isn't empty goes before words, and before a failure that came with it.
      if (recording?.size) return commands.transcribe(recording)
      // The words are passed on, as `text` here is still that of the last render. Words that came
      // with a failure are not parsed but left to be corrected.
      if (heard && !failure) return commands.parse(heard)
      // What is left to read or to correct has to be seen.
      const isTypingLeft = failure && onlyTypingHelps.has(failure.message)
      if (heard || text.trim() || isTypingLeft) setTyping(true)
      setFailure(failure ?? null)
    },
    async transcribe(spoken: Blob) {
      if (setStep.now() !== 'ready') return
      // Taken before the first wait: after a new mount `life.end` is another controller, whose
      // signal wouldn't tell that this request was called off.
      const { signal } = life.end
      setFailure(null)
      // Cleared only once words have come. After a failure it is still there, and `transcribe` can
      // be called with it again.
      setRecording(spoken)
      setTyping(false)
      setStep('transcribing')
      try {
        const { transcribeAudio } = await fetchProviders()
        const words = await transcribeAudio(spoken, aiConfigNow(), signal)
        if (signal.aborted) return
        setRecording(null)
        take({ words })
      } catch (error) {
        if (signal.aborted) return
        console.error('Transcription error:', error)
        take({ failure: { message: 'voice.transcriptionFailed', error: (error as Error).message } })
      }
    },

    async parse(words = text) {
      if (!words.trim() || setStep.now() !== 'ready') return
      const { signal } = life.end
      setFailure(null)
      setStep('parsing')
      const planner = { aiConfig: aiConfigNow(), listsNow, isVisibleForUser }
      const understood = await understand(words, { ...planner, calledOff: signal })
      // The step is left as it is, since the component that showed it has gone.
      if (signal.aborted) return
      setStep('ready')
      setResult(understood)
    },
  })

  const { stop } = commands
  // A microphone must not stay on unseen. `stop` ends the capture without discarding it, unlike
  // the `cancel` at unmount.
  useEffect(() => {
    const whenHidden = () => {
      if (document.visibilityState === 'hidden') stop()
    }
    document.addEventListener('visibilitychange', whenHidden)
    const endTray = desktopBridge()?.onTrayVisibility?.(isVisible => {
      if (isTrayWindow() && !isVisible) stop()
    })
    return () => {
      document.removeEventListener('visibilitychange', whenHidden)
      endTray?.()
    }
  }, [stop])

  return {
    canListen: start !== null,
    text,
    setText,
    isTyping: isTyping || !start,
    setTyping,
    step,
    failure,
    recording,
    result,
    setResult,
    ...commands,
  }
}
