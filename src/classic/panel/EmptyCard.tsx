import { useTranslation } from '../../ui/useTranslation'
import { PanelCard } from './PanelCard'

interface EmptyCardProps {
  title: string
  text: string
  onAdd(): void
}

/** In place of what a feature would show, had it anything: a press leads to where that is added. */
export function EmptyCard({ title, text, onAdd }: EmptyCardProps) {
  const { t } = useTranslation()
  return (
    <PanelCard title={title} onOpen={onAdd} openLabel={`${t('common.add')}${t('common.colon')}${title}`}>
      <p className="flex justify-between text-sm text-soft">
        {text}
        <span className="font-medium text-accent">+ {t('common.add')}</span>
      </p>
    </PanelCard>
  )
}
