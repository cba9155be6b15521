import { withoutStop } from '../../lib/localeText'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import type { countChanges } from './apply/countChanges'
import { KeyHint } from './KeyHint'
import { useStepBack } from './useStepBack'
import { VoiceReview } from './VoiceReview'
import type { VoiceResult } from './voiceTypes'

interface UnderstoodProps {
  /** What was said or typed. */
  text: string
  result: VoiceResult
  setResult(change: (result: VoiceResult) => VoiceResult): void
  changes: ReturnType<typeof countChanges>
  editing: string | null
  setEditing(id: string | null): void
  onApply(): void
  onBack(): void
  /** Back to the text, to be typed over. */
  onCorrect(): void
}

/** What is to be changed, for the user to look over. */
export function Understood({ text, changes, onApply, onBack, onCorrect, ...review }: UnderstoodProps) {
  const { t } = useTranslation()
  const { tasks, edits } = changes
  const { error } = review.result
  useStepBack('voiceReview', onBack)
  const isEmpty = review.result.tasks.length + review.result.edits.length === 0
  const apply = () => {
    if (tasks > 0 && edits > 0) return t('voice.applyAll', { count: tasks + edits })
    if (edits > 0) return edits === 1 ? t('voice.applyEdit') : t('voice.applyEdits', { count: edits })
    return tasks === 1 ? t('voice.addTask') : t('voice.addAll', { count: tasks })
  }
  return (
    <div className="grid grid-cols-1 gap-4">
      {text.trim() && (
        <p className="text-sm text-soft wrap-anywhere">
          {t('voice.heard')} <q className="italic">{text.trim()}</q>
        </p>
      )}
      {error && (
        <p className="text-sm text-gold wrap-anywhere">{t('voice.aiParsingError', { error: withoutStop(error) })}</p>
      )}
      {isEmpty ? (
        <div className="grid justify-items-center gap-2 py-4 text-center text-soft">
          <p>{t('voice.noResults')}</p>
          {text.trim() && (
            <Button look="text" onClick={onCorrect}>
              {t('voice.editAndRetry')}
            </Button>
          )}
        </div>
      ) : (
        <VoiceReview {...review} />
      )}
      <div className="flex flex-wrap justify-end gap-2">
        <Button onClick={onBack}>{t('common.back')}</Button>
        <Button look="primary" disabled={tasks + edits === 0} onClick={onApply}>
          {apply()}
          <KeyHint>↵</KeyHint>
        </Button>
      </div>
    </div>
  )
}
