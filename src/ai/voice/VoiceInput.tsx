/*
 * Takes one session from the sentence to the agreed changes. While there is no result,
 * `SpeakOrType` collects speech or typing through the state of `useVoice`; once a result exists,
 * `Understood` shows it for correction. Applying hands the result to `apply` and closes, while
 * going back drops the result, which brings the first view back. The keys are bound from the same
 * state, so they follow the view that is drawn.
 */
import { useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useTranslation } from '../../ui/useTranslation'
import { countChanges } from './apply/countChanges'
import { SpeakOrType } from './SpeakOrType'
import { Understood } from './Understood'
import { useVoice } from './useVoice'
import type { VoiceInputProps, VoiceOpening } from './useVoiceDialog'
import { isOnTop, useVoiceKeys } from './useVoiceKeys'

/** The microphone goes on once for each, not again when its component comes back. */
const answered = new WeakSet<VoiceOpening>()

/** Tasks and changes, spoken or typed: first the sentence, then what was understood of it. */
export function VoiceInput({ opening, apply, onCorrected, onClose }: VoiceInputProps) {
  const { t } = useTranslation()
  const voice = useVoice()
  const { step, result, listen, stop, isTyping, setTyping, setResult, setText } = voice
  /** The id of the task whose fields are open. */
  const [editing, setEditing] = useState<string | null>(null)
  const area = useRef<HTMLDivElement>(null)
  const recordButton = useRef<HTMLButtonElement>(null)
  const changes = result && countChanges(result)
  const changeCount = changes ? changes.tasks + changes.edits : 0

  useEffect(() => {
    if (!opening.listensAtOnce || answered.has(opening)) return
    // Marked before the check below, so an opening that begins beneath something else is used up
    // and does not start listening later. The mark also holds when the effect runs again for a new
    // `listen`.
    answered.add(opening)
    // Beneath something else, nobody would see that it listens.
    if (isOnTop(area.current)) listen()
  }, [opening, listen])

  function finish() {
    if (!result) return
    apply(result)
    // The window keeps what was last drawn.
    flushSync(() => setText(''))
    onClose()
  }
  // The open task goes with the result, or its id would still be set when the next result arrives.
  // `false` takes back the `true` that a correction reported.
  function leaveReview() {
    setEditing(null)
    setResult(null)
    onCorrected?.(false)
  }
  // While a task's fields are open, the confirm key does nothing, and the same holds for a result
  // whose edits would change nothing.
  const canApply = changeCount > 0 && editing === null
  const isBusy = step === 'transcribing' || step === 'parsing'
  const isSpeaking = !result && !isTyping && !isBusy
  useVoiceKeys({
    area,
    recordButton,
    listen: isSpeaking ? listen : undefined,
    stop,
    type: isSpeaking && step === 'ready' ? () => setTyping(true) : undefined,
    confirm: !result ? () => voice.parse() : canApply ? finish : undefined,
  })

  const understood = t(changeCount === 1 ? 'voice.changeToApply' : 'voice.changesToApply', { count: changeCount })
  const progress = step === 'transcribing' ? t('voice.transcribing') : step === 'parsing' && t('voice.parsingTasks')
  return (
    <div ref={area}>
      <p role="status" className="sr-only">
        {changes ? understood : progress}
      </p>
      <div {...useKeptFocus<HTMLDivElement>('[tabindex="-1"], textarea, button')}>
        {changes ? (
          <section tabIndex={-1} aria-label={understood} className="outline-none">
            <Understood
              text={voice.text}
              result={result}
              setResult={change => {
                // The result may be gone by the time the change runs; then it stays null and
                // `change` is not called.
                setResult(latest => latest && change(latest))
                onCorrected?.(true)
              }}
              changes={changes}
              editing={editing}
              setEditing={setEditing}
              onApply={finish}
              onBack={leaveReview}
              onCorrect={() => {
                // The result has to go first: as long as it is there, the review is drawn,
                // whatever `setTyping` says.
                leaveReview()
                setTyping(true)
              }}
            />
          </section>
        ) : (
          <SpeakOrType voice={voice} recordButton={recordButton} />
        )}
      </div>
    </div>
  )
}
