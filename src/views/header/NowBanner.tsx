import { useAppContext } from '../../core'
import { desktopBridge, isDesktopShell } from '../../platform/bridges'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'

/**
 * Names the task that is running, and has its room also while none is: no hour moves as one begins or ends. `isOverHours`:
 * an empty room shows the hours beneath it, and lets presses through. On a desk, the macOS shell has its title bar for it.
 */
export function NowBanner({ isOverHours }: { isOverHours: boolean }) {
  const { t } = useTranslation()
  const { runningTask: task, isMobile } = useAppContext()
  if (!isMobile && isDesktopShell() && desktopBridge()?.platform === 'darwin') return null
  const ground = task
    ? 'border-b bg-[color-mix(in_srgb,var(--color-gold)_12%,var(--color-surface))]'
    : isOverHours
      ? ''
      : 'border-b bg-surface'
  return (
    <p
      data-see-through={(isOverHours && !task) || undefined}
      className={`flex h-8 items-center gap-2 px-3 text-sm ${ground}`}
    >
      {task && (
        <>
          <span className="size-2 shrink-0 rounded-full bg-amber-500 motion-safe:animate-pulse" />
          <span className="truncate">
            {t('common.now')}
            {t('common.colon')}
            <TitleText title={task.title} />
          </span>
        </>
      )}
    </p>
  )
}
