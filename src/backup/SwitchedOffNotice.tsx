/*
 * Reads the names of switched-off features from JSON text in the sync context and lists them in a
 * toast, which its button closes.
 */
import { useSyncContext } from '../core'
import { Toast, ToastButton } from '../ui/Toast'
import { useTranslation } from '../ui/useTranslation'
import type { SwitchedOff } from './restoredSenders'

/**
 * `satisfies` demands a title for each SwitchedOff name, so a new name without one fails type
 * checking, while `as const` keeps the exact text keys.
 */
const titles = {
  cloudSync: 'settings.cloudSync',
  remoteBackups: 'backup.remoteBackups',
  trmnl: 'settings.trmnlDashboard',
  ai: 'settings.aiFeatures',
} as const satisfies Record<SwitchedOff, string>

/** Says after a restore what sends no plans until the user switches it on. */
export function SwitchedOffNotice() {
  const { t } = useTranslation()
  const { switchedOffByRestore, closeSwitchedOffNotice } = useSyncContext()
  // Null is read as an empty list.
  const names: SwitchedOff[] = JSON.parse(switchedOffByRestore ?? '[]')
  return (
    <Toast actions={<ToastButton onClick={closeSwitchedOffNotice}>{t('common.ok')}</ToastButton>}>
      {t('backup.switchedOff', { names: names.map(name => t(titles[name])).join(t('common.comma')) })}
    </Toast>
  )
}
