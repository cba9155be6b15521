/*
 * Draws the daily note button on the left and a row of round actions on the right, next to the
 * button that folds them. One state, `isFolded`, decides how all but that button look, whether
 * they can be used and in which order they move. The actions open nothing themselves: they call
 * setters and functions of the contexts, with the bin among them only while something other than
 * an example is deleted.
 */
import { BookMarked, CalendarCheck, ChevronDown, ChevronUp, ListChecks, NotebookPen, Trash2 } from 'lucide-react'
import { type ComponentProps, useState } from 'react'
import { NextFrame, useAppContext, useFeatureContext, useSyncContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { readText } from '../../platform/localStore'
import { ProgressRing } from '../../ui/ProgressRing'
import { useTranslation } from '../../ui/useTranslation'
import { storePreference } from '../preferences'

/**
 * Holds '1' for folded and '0' for unfolded. Under another key, the choice stored so far would no
 * longer be found.
 */
const foldedKey = 'dar-adarave-zelvo-fabs-collapsed'
const staggerMs = 50

/** As the style sheet's "short": the bar would cover much of what there is to see. */
const isShort = () => matchMedia('(height < 25rem)').matches

/** A bar of buttons at the foot of the side panel. They can be folded away, which this device remembers. */
export const QuickActionButtons = () => (
  <NextFrame>
    <Buttons />
  </NextFrame>
)

function Buttons() {
  const { t } = useTranslation()
  const { deletedTasks, setShowMobileRecycleBin, setShowMobileDailySummary, setDailyNotesModalDate } = useAppContext()
  const { showWeeklyReviewReminder, openWeeklyReview } = useFeatureContext()
  // Read once, when the bar is mounted. A short window starts folded even if '0' is stored, and
  // turning the device later changes nothing until the next mount.
  const [isFolded, setFolded] = useState(() => readText(foldedKey) === '1' || isShort())
  // Only the picture depends on this setting; the label and what a press does stay the same.
  const NoteIcon = useSyncContext().obsidianConfig?.enabled ? BookMarked : NotebookPen
  const deleted = deletedTasks.filter(entry => !entry.isExample).length
  // Nine entries give "9", ten give "9+", so the badge never has more than two characters.
  const badge = deleted > 9 ? '9+' : String(deleted)

  // `isFolded` is still the value from before the press in both lines, so '0' is stored when the
  // bar was folded and now opens.
  function fold() {
    setFolded(!isFolded)
    storePreference(foldedKey, isFolded ? '0' : '1')
  }

  // Folded buttons stay mounted and are only shifted, shrunk and faded, as a removed button could
  // not play its transition.
  const folded = isFolded ? 'translate-y-4 scale-90 opacity-0' : ''
  // `inert` keeps the faded buttons from focus and presses. The delays run outwards when unfolding
  // and back when folding: with three actions, positions 0, 1 and 2 wait 0, 50 and 100 ms, then
  // 100, 50 and 0 ms. `actions` is declared further down, so this may be called only after that,
  // as the markup does.
  const motionOf = (position: number) => ({
    inert: isFolded,
    style: { transitionDelay: `${staggerMs * (isFolded ? actions.length - 1 - position : position)}ms` },
  })
  // From the right, as they come out of the button that folds them.
  const actions = [
    {
      label: t('weeklyReview.title'),
      content: <CalendarCheck size={18} className={showWeeklyReviewReminder ? 'text-accent' : ''} />,
      open: openWeeklyReview,
    },
    { label: t('app.dailySummary'), content: <CompletionRing />, open: () => setShowMobileDailySummary(true) },
    ...(deleted > 0
      ? [
          {
            label: `${t('app.recycleBin')}${t('common.colon')}${badge}`,
            content: <BinWithBadge badge={badge} />,
            open: () => setShowMobileRecycleBin(true),
          },
        ]
      : []),
  ]
  const FoldIcon = isFolded ? ChevronUp : ChevronDown
  // When folded, the bar lets presses through to what lies beneath it. The folding button takes
  // them back with `pointer-events-auto`, otherwise the bar could not be opened again.
  return (
    <div
      className={`absolute inset-x-0 bottom-0 z-10 flex items-center justify-between gap-2 overflow-clip border-t px-3 pt-2 pb-[calc(0.5rem+env(safe-area-inset-bottom))] touch-unscaled transition-colors duration-300 ${isFolded ? 'pointer-events-none border-transparent' : 'bg-surface'}`}
    >
      <RoundButton
        label={t('common.dailyNote')}
        onClick={() => setDailyNotesModalDate(toDateKey(new Date()))}
        className={`flex h-11 min-w-0 flex-wrap items-center justify-center gap-x-1 overflow-clip px-2.5 text-sm duration-300 ${folded}`}
        {...motionOf(0)}
      >
        <NoteIcon size={16} className="h-full shrink-0" />
        {/* Words that are too long for the line go below it, out of sight. */}
        <span className="line-clamp-2 grow basis-[min-content] text-left leading-4">{t('common.dailyNote')}</span>
      </RoundButton>
      <div className="flex flex-row-reverse items-center gap-1.5">
        <RoundButton
          label={t(isFolded ? 'common.showActions' : 'common.hideActions')}
          aria-expanded={!isFolded}
          onClick={fold}
          className={`pointer-events-auto -ml-1.5 grid size-touch place-items-center ${isFolded ? 'shadow-float' : 'border-transparent'}`}
        >
          <FoldIcon size={18} />
        </RoundButton>
        {actions.map(({ label, content, open }, position) => (
          <RoundButton
            key={label}
            label={label}
            onClick={open}
            className={`grid size-touch place-items-center duration-300 ${folded}`}
            {...motionOf(position)}
          >
            {content}
          </RoundButton>
        ))}
      </div>
    </div>
  )
}

interface RoundButtonProps extends ComponentProps<'button'> {
  label: string
}

/**
 * `className` is taken out to be joined to the shared classes. The other props are spread last, so
 * they bring in `inert` and `style` and would win over the attributes set above them.
 */
const RoundButton = ({ label, className, ...button }: RoundButtonProps) => (
  <button
    type="button"
    aria-label={label}
    title={label}
    className={`relative rounded-full border bg-surface text-soft transition-[translate,scale,opacity,color] motion-reduce:transition-none hover:bg-well hover:text-ink ${className}`}
    {...button}
  />
)

const BinWithBadge = ({ badge }: { badge: string }) => (
  <>
    <Trash2 size={18} />
    <span className="absolute -right-1 bottom-[calc(50%+5px)] min-w-5 rounded-full bg-red px-1 text-xs/5 font-semibold text-ground">
      {badge}
    </span>
  </>
)

/** How much of today is done. */
function CompletionRing() {
  const { actualTodayNonImportedTasks, actualTodayCompletedTasks, inboxCompletedTodayCount } =
    useAppContext().getTodayStatistics()
  const total = actualTodayNonImportedTasks.length
  // Without tasks this is 0 instead of a division by zero. The inbox count is added only to what
  // is done, so the result can pass 100: 4 tasks, 3 done and 2 from the inbox give 125. The ring
  // is therefore capped at 1.
  const percent = total ? Math.round(((actualTodayCompletedTasks.length + inboxCompletedTodayCount) / total) * 100) : 0
  const color = percent >= 100 ? 'green' : percent >= 50 ? 'gold' : 'red'
  return (
    <>
      <ProgressRing
        size={36}
        radius={14}
        strokeWidth={3}
        progress={Math.min(1, percent / 100)}
        color={`var(--color-${color})`}
        className="absolute size-[calc(100%+8px)]"
      />
      <ListChecks size={16} />
    </>
  )
}
