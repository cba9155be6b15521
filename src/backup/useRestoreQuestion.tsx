import { useState } from 'react'
import { ConfirmDialog } from '../ui/ConfirmDialog'
import type { LayerLevel } from '../ui/Layer'
import { useTranslation } from '../ui/useTranslation'
import { holdsPlans } from './storedTexts'

/** An empty planner takes a backup at once. What somebody has planned or written goes only after a question. */
export function useRestoreQuestion(level?: LayerLevel) {
  const { t } = useTranslation()
  const [asked, setAsked] = useState<{ title: string; restore(): void } | null>(null)
  return {
    askToRestore: (title: string, restore: () => void) => (holdsPlans() ? setAsked({ title, restore }) : restore()),
    question: asked && (
      <ConfirmDialog
        level={level}
        title={asked.title}
        question={t('backup.restoreWarning')}
        confirmLabel={t('common.restore')}
        cancelLabel={t('common.cancel')}
        onConfirm={asked.restore}
        onClose={() => setAsked(null)}
      />
    ),
  }
}
