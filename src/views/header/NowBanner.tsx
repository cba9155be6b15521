import { useAppContext } from '../../core'
import { desktopBridge, isDesktopShell } from '../../platform/bridges'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'

/** Names the task that is running. On a desk, the macOS shell does so in its title bar. */
export function NowBanner() {
  const { t } = useTranslation()
  const { runningTask: task, isMobile } = useAppContext()
  if (!isMobile && isDesktopShell() && desktopBridge()?.platform === 'darwin') return null
  if (!task) return null
  return (
    <p className="flex items-center gap-2 border-b bg-[color-mix(in_srgb,var(--color-gold)_12%,var(--color-surface))] px-3 py-1 text-sm">
      <span className="size-2 shrink-0 rounded-full bg-amber-500 motion-safe:animate-pulse" />
      <span className="truncate">
        {t('common.now')}
        {t('common.colon')}
        <TitleText title={task.title} />
      </span>
    </p>
  )
}
