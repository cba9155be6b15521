/*
 * Draws a strip that drags the window, on the shell that leaves this to the page. With a running
 * task it turns amber and names the task; without one it gives the figures of the selected day.
 * Links and buttons inside the task's title are taken out of the drag region, or a press on them
 * would move the window.
 */
import { useAppContext, useSyncContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'
import { FiguresLine } from '../../views'
import { hasTitleBar, useRunningTask } from './useRunningTask'

/** By this strip the window is moved. It tells what runs now, or how full the day is. */
export function TitleBar() {
  const { t } = useTranslation()
  const task = useRunningTask()
  const { selectedDate } = useAppContext()
  const { obsidianConfig, openInObsidian } = useSyncContext()
  // This comes after all the hooks, which React needs called in the same order on every render.
  if (!hasTitleBar()) return null
  return (
    <section
      aria-label={t(task ? 'common.now' : 'strip.dayWindow')}
      className={`flex h-7 shrink-0 items-center justify-center gap-2 px-[85px] text-sm [-webkit-app-region:drag] ${task ? 'bg-amber-400 text-black' : 'border-b bg-surface text-soft'}`}
    >
      {task ? (
        <>
          <span className="size-2 shrink-0 rounded-full bg-black motion-safe:animate-pulse" />
          <span className="truncate [&_:is(a,button)]:[-webkit-app-region:no-drag]">
            {t('common.now')}
            {t('common.colon')}
            <TitleText
              title={task.title}
              onOpenNote={obsidianConfig?.enabled ? openInObsidian : undefined}
              openLabel={name => t('task.openWikiNoteInObsidian', { name })}
            />
          </span>
        </>
      ) : (
        <FiguresLine date={toDateKey(selectedDate)} otherwise={t('strip.dayWindow')} />
      )}
    </section>
  )
}
