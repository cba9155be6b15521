import type { RefObject } from 'react'
import { flushSync } from 'react-dom'
import { useFeatureContext } from '../../core'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { aiProviderLabels, supportsTranscription } from '../aiProviders'
import { mayAskAi } from '../useAiConfig'
import { KeyHint } from './KeyHint'
import { RecordButton } from './RecordButton'
import { TypedInput } from './TypedInput'
import type { useVoice } from './useVoice'

interface SpeakOrTypeProps {
  voice: ReturnType<typeof useVoice>
  recordButton: RefObject<HTMLButtonElement | null>
}

/** Where the sentence comes from. */
export function SpeakOrType({ voice, recordButton }: SpeakOrTypeProps) {
  const { t } = useTranslation()
  const { aiConfig } = useFeatureContext()
  const { canListen, text, isTyping, setTyping, step, failure, recording, listen, stop, parse } = voice
  const isReady = step === 'ready'
  const mayAsk = mayAskAi(aiConfig, 'voiceTaskInput')
  function switchInput() {
    flushSync(() => setTyping(!isTyping))
    // Else Space would press the same button again, and lead back to typing.
    recordButton.current?.focus()
  }
  return (
    <div className="grid grid-cols-1 gap-4">
      {failure && (
        <p role="alert" className="rounded-md bg-red/10 px-3 py-2 text-sm text-red wrap-anywhere">
          {t(failure.message, { error: failure.error || t('voice.unknownError') })}
        </p>
      )}
      {!canListen && (
        <p className="text-sm text-soft">
          {mayAsk && !supportsTranscription(aiConfig)
            ? t('voice.transcriptionUnavailableWithProvider', { provider: aiProviderLabels[aiConfig.provider] })
            : t('voice.transcriptionUnavailable')}
        </p>
      )}
      {isTyping ? (
        <TypedInput
          text={text}
          hint={t(mayAsk ? 'voice.placeholder' : 'voice.placeholderWithoutAi')}
          onChange={voice.setText}
          onEnter={parse}
          isReadOnly={!isReady}
        />
      ) : (
        <RecordButton ref={recordButton} step={step} onClick={isReady ? listen : stop} />
      )}
      <div className={`flex flex-wrap items-center gap-2 ${isTyping ? 'justify-end' : 'justify-center'}`}>
        {canListen && isReady && (
          <Button look="text" className={isTyping ? 'mr-auto -ml-4' : ''} onClick={switchInput}>
            {t(isTyping ? 'voice.useVoiceInstead' : 'voice.typeInstead')}
            {!isTyping && <KeyHint>{'T'}</KeyHint>}
          </Button>
        )}
        {recording && isReady && (
          <Button look={text.trim() ? 'plain' : 'primary'} onClick={() => voice.transcribe(recording)}>
            {t('voice.sendAgain')}
          </Button>
        )}
        {text.trim() && (isReady || isTyping) && (
          // Not `disabled`: that would take the focus away from whoever waits.
          <Button look="primary" aria-disabled={!isReady} onClick={() => parse()}>
            {t(!isReady ? 'voice.parsing' : mayAsk ? 'voice.parseWithAI' : 'voice.parse')}
            <KeyHint>↵</KeyHint>
          </Button>
        )}
      </div>
    </div>
  )
}
