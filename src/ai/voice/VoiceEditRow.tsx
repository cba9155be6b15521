import type { ParseKeys } from 'i18next'
import { X } from 'lucide-react'
import { useAppContext } from '../../core'
import { priorities } from '../../tasks'
import { IconButton } from '../../ui/IconButton'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'
import { ranksPlannedTask } from './apply/countChanges'
import { useDayText } from './useDayText'
import type { VoiceEditCommand } from './voiceTypes'

const actions: Record<Exclude<VoiceEditCommand['action'], 'other'>, [name: ParseKeys, color: string]> = {
  move: ['voice.actions.move', 'bg-blue-500'],
  changeDuration: ['voice.actions.duration', 'bg-orange-500'],
  rename: ['voice.actions.rename', 'bg-purple-500'],
  delete: ['voice.actions.delete', 'bg-red-500'],
  complete: ['voice.actions.complete', 'bg-green-500'],
  uncomplete: ['voice.actions.uncomplete', 'bg-yellow-500'],
  changePriority: ['voice.actions.priority', 'bg-amber-500'],
  addTag: ['voice.actions.addTag', 'bg-teal-500'],
  removeTag: ['voice.actions.removeTag', 'bg-pink-500'],
}

export function VoiceEditRow({ edit, onRemove }: { edit: VoiceEditCommand; onRemove(): void }) {
  const { t } = useTranslation()
  const dayText = useDayText()
  const { resolvedTask, taskMatch } = edit
  const name = edit.action === 'other' ? edit.name : t(actions[edit.action][0])
  const color = edit.action === 'other' ? 'bg-gray-500' : actions[edit.action][1]
  const detail = useDetail(edit)
  return (
    <li data-row className="flex items-start py-1 pr-1 pl-3">
      <div className="min-w-0 grow py-2 wrap-anywhere">
        <p className="inline-flex items-center gap-1.5 rounded-sm bg-well px-2 text-sm">
          <span aria-hidden className={`size-2 shrink-0 rounded-full ${color}`} />
          {name}
        </p>
        {resolvedTask ? (
          <p>
            <span className="font-medium">
              <TitleText title={resolvedTask.title} />
            </span>{' '}
            <span className="text-sm text-soft">
              {resolvedTask.date ? dayText(resolvedTask.date) : t('settings.inbox')}
            </span>
          </p>
        ) : (
          <p className="text-red italic">
            <q>{taskMatch}</q> {'—'} {t('voice.notFound')}
          </p>
        )}
        {ranksPlannedTask(edit) ? (
          <p className="text-sm text-soft">{t('voice.plannedKeepsPriority')}</p>
        ) : (
          detail && <p className="text-sm text-soft">→ {detail}</p>
        )}
      </div>
      <IconButton
        label={`${t('common.remove')}${t('common.colon')}${name}${t('common.comma')}${resolvedTask?.title ?? taskMatch}`}
        title={t('common.remove')}
        onClick={onRemove}
      >
        <X size={18} />
      </IconButton>
    </li>
  )
}

/** What the task will have. */
function useDetail(edit: VoiceEditCommand): string | undefined {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  const dayText = useDayText()
  switch (edit.action) {
    case 'move': {
      const { date, time } = edit
      if (date && time) return t('ai.placedAt', { day: dayText(date), time: formatTime(time) })
      return date ? dayText(date) : `${t('voice.at')} ${formatTime(time)}`
    }
    case 'changeDuration':
      return t('voice.minutesShort', { count: edit.duration })
    case 'rename':
      return `"${edit.newTitle}"`
    case 'changePriority':
      return t(edit.priority ? priorities[edit.priority].label : 'voice.priorities.none')
    case 'addTag':
      return `#${edit.tag}`
    case 'removeTag':
      return t('voice.removeTag', { tag: `#${edit.tag}` })
  }
}
