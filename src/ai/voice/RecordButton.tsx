import { LoaderCircle, Mic, Square } from 'lucide-react'
import type { RefObject } from 'react'
import { isTrayWindow } from '../../platform/trayWindow'
import { useTranslation } from '../../ui/useTranslation'
import type { VoiceStep } from './useVoice'

const looks = {
  ready: ['bg-accent text-on-accent hover:bg-accent-strong', 'voice.holdToRecord'],
  asking: ['bg-accent text-on-accent motion-safe:animate-pulse', 'voice.waitingForMicrophone'],
  recording: ['bg-red text-ground motion-safe:animate-pulse', 'voice.recording'],
  transcribing: ['bg-well text-soft', 'voice.transcribing'],
  parsing: ['bg-well text-soft', 'voice.parsingTasks'],
} as const

interface RecordButtonProps {
  ref: RefObject<HTMLButtonElement | null>
  step: VoiceStep
  onClick(): void
}

/** It keeps its name while the microphone is on: what a screen reader says then would be recorded. */
export function RecordButton({ ref, step, onClick }: RecordButtonProps) {
  const { t } = useTranslation()
  const [look, hint] = looks[step]
  const isBusy = step === 'transcribing' || step === 'parsing'
  const Icon = isBusy ? LoaderCircle : step === 'recording' ? Square : Mic
  return (
    <div className="grid justify-items-center gap-4 py-4">
      <button
        ref={ref}
        type="button"
        aria-label={t('voice.holdToRecord')}
        aria-disabled={isBusy}
        onClick={onClick}
        className={`grid size-20 touch-manipulation place-items-center rounded-full transition-colors forced-colors:border ${look}`}
      >
        <Icon
          size={32}
          fill={step === 'recording' ? 'currentColor' : 'none'}
          className={isBusy ? 'motion-safe:animate-spin' : ''}
        />
      </button>
      <p className="text-center text-soft">
        {t(step === 'recording' && isTrayWindow() ? 'voice.trayRecording' : hint)}
      </p>
    </div>
  )
}
