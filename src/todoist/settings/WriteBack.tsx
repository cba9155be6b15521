import { displayTitle } from '../../lib/titleText'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'
import { Fold } from './Fold'
import { useTodoist } from './useTodoist'

/**
 * Limits the titles only: with 12 blocked tasks the text says 12 and names ten.
 */
const shownTasks = 10

/** Whether ticks here close tasks in Todoist, and which can't. */
export function WriteBack({ isLocked }: { isLocked: boolean }) {
  const { t } = useTranslation()
  const { settings, updateSettings, blockedWrites } = useTodoist()
  const titles = blockedWrites.slice(0, shownTasks).map(task => displayTitle(task.title))
  // Unlike the automatic import, this switch can be set without a connection; only the lock
  // disables it.
  return (
    <Fold title={t('todoist.writeOptions')}>
      <Switch
        label={t('todoist.writeback')}
        disabled={isLocked}
        checked={settings.completionWriteback}
        onChange={completionWriteback => updateSettings({ completionWriteback })}
      />
      <p className="text-sm text-soft">{t('todoist.writeWarning')}</p>
      {blockedWrites.length > 0 && (
        <p className="text-sm text-gold wrap-anywhere">
          {t('todoist.blocked', { count: blockedWrites.length })} {titles.join(' · ')}
        </p>
      )}
    </Fold>
  )
}
