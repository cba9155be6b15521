/*
 * Binds the general notice to its two texts about typed input; onDrop passes through.
 */
import { useTranslation } from 'react-i18next'
import { LeftOverNotice as Notice } from '../ui/LeftOverNotice'

export function LeftOverNotice({ onDrop }: { onDrop(): void }) {
  const { t } = useTranslation()
  return <Notice text={t('task.typedEarlier')} dropLabel={t('task.discardTyped')} onDrop={onDrop} />
}
