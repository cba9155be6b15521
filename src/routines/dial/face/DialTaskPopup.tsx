/*
 * Shows the title and times of one item in a dialog, with buttons to tick it, start focusing or
 * open it. The kind of item, all-day, routine or timed task, is worked out first and decides which
 * buttons and texts appear. Focus starts on the tick button, or on the open button where ticking
 * is not possible.
 */
import { Check, ExternalLink, Play, RotateCcw } from 'lucide-react'
import { displayTitle, plainTitle } from '../../../lib/titleText'
import { Button } from '../../../ui/Button'
import { Layer } from '../../../ui/Layer'
import { useHistoryBackClose } from '../../../ui/useHistoryBackClose'
import { useTranslation } from '../../../ui/useTranslation'
import { isRoutine } from '../dialItems'
import { type DialWords, timesOf } from '../dialTexts'
import { dialColors, taskTone } from './dialColors'
import type { DialActions, PopupItem } from './useDialSelection'

interface DialTaskPopupProps {
  item: PopupItem
  words: DialWords
  actions: DialActions
  onClose(): void
}

/** What can be done with an item, right on the dial. */
export function DialTaskPopup({ item, words, actions, onClose }: DialTaskPopupProps) {
  const { t } = useTranslation()
  // The browser's back button closes the popup as well.
  useHistoryBackClose({ key: 'dialItem', onClose, coveredBy: '' })
  // The key exists only on the all-day items that DialFace marks. It has to be checked first, as
  // they have no times to read.
  const isAllDay = 'isAllDay' in item
  const ofRoutine = !isAllDay && isRoutine(item)
  const { nowMin } = words
  // Only a timed task can be running, and its end is exclusive: one from 540 to 600 runs at 599
  // but not at 600. On a day without a present minute nothing runs.
  const isRunning = !isAllDay && !ofRoutine && nowMin !== null && item.startMin <= nowMin && nowMin < item.endMin
  // Routines can always be ticked, other items only if they carry a completable that is true.
  const canToggle = ofRoutine || ('completable' in item && item.completable)
  // Null leads to the all-day label in place of start, end and duration.
  const times = isAllDay ? null : timesOf(item, words)
  // Wraps an action for a button: the popup is closed first, then the action runs, so whatever it
  // opens does not compete with this layer.
  const run = (action: () => void) => () => {
    onClose()
    action()
  }
  return (
    <Layer
      level={60}
      aria-label={displayTitle(item.title)}
      onClose={onClose}
      backdrop={{ className: 'grid place-items-center bg-backdrop p-4' }}
      className="grid w-full max-w-[340px] animate-appear gap-4 rounded-xl bg-surface p-5 shadow-float"
    >
      <div className="flex items-start gap-3">
        <span
          className="mt-2 size-2.5 shrink-0 rounded-full"
          style={{
            backgroundColor: ofRoutine ? dialColors.routines : taskTone('colorHex' in item ? item.colorHex : ''),
          }}
        />
        <div className="min-w-0">
          <h3 className="font-semibold wrap-anywhere">{plainTitle(item.title)}</h3>
          <p className="text-sm text-soft">
            {times ? (
              <>
                {times.start}
                {times.isFromYesterday && <sup>−1</sup>} – {times.end}
                {times.isIntoTomorrow && <sup>+1</sup>} · {times.duration}
              </>
            ) : (
              t('task.allDay')
            )}
          </p>
        </div>
      </div>
      <div className="grid gap-2">
        {canToggle && (
          <Button look="primary" autoFocus onClick={run(() => actions.toggleItem(item))}>
            {item.completed ? <RotateCcw size={18} /> : <Check size={18} />}
            {t(item.completed ? 'dial.markNotComplete' : 'dial.markComplete')}
          </Button>
        )}
        {isRunning && actions.startFocus && (
          <Button onClick={run(actions.startFocus)}>
            <Play size={18} />
            {t('dial.startFocus')}
          </Button>
        )}
        <Button autoFocus={!canToggle} onClick={run(() => actions.openItem(item))}>
          <ExternalLink size={18} />
          {t('dial.openInDuzaruz')}
        </Button>
      </div>
    </Layer>
  )
}
