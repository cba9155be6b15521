import { ChevronDown, ChevronUp, ListChecks, NotebookPen, Trash2 } from 'lucide-react'
import { type ComponentProps, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { readText } from '../../platform/localStore'
import { ProgressRing } from '../../ui/ProgressRing'
import { storePreference } from '../preferences'

const foldedKey = 'dar-adarave-zelvo-fabs-collapsed'
const staggerMs = 50

/** Round buttons over the foot of the side panel. They can be folded away, which this device remembers. */
export function QuickActionButtons() {
  const { t } = useTranslation()
  const { recycleBin, setShowMobileRecycleBin, setShowMobileDailySummary, setDailyNotesModalDate } = useAppContext()
  const [isFolded, setFolded] = useState(() => readText(foldedKey) === '1')
  const deleted = recycleBin.filter(entry => !entry.isExample).length

  function fold() {
    setFolded(!isFolded)
    storePreference(foldedKey, isFolded ? '0' : '1')
  }

  const folded = isFolded ? 'translate-y-4 scale-90 opacity-0' : ''
  const motionOf = (position: number) => ({
    inert: isFolded,
    style: { transitionDelay: `${staggerMs * (isFolded ? actions.length - 1 - position : position)}ms` },
  })
  // From below, as they come out of the button that folds them.
  const actions = [
    { label: t('app.dailySummary'), content: <CompletionRing />, open: () => setShowMobileDailySummary(true) },
    ...(deleted > 0
      ? [
          {
            label: `${t('app.recycleBin')}: ${deleted > 9 ? '9+' : deleted}`,
            content: <BinWithCount count={deleted} />,
            open: () => setShowMobileRecycleBin(true),
          },
        ]
      : []),
  ]
  const FoldIcon = isFolded ? ChevronUp : ChevronDown
  return (
    <div className="pointer-events-none absolute inset-x-4 bottom-6 flex items-end justify-between [&_button]:pointer-events-auto">
      <RoundButton
        label={t('common.dailyNote')}
        onClick={() => setDailyNotesModalDate(toDateKey(new Date()))}
        className={`flex h-9 items-center gap-2 bg-surface px-3 text-sm duration-300 ${folded}`}
        {...motionOf(0)}
      >
        <NotebookPen size={16} />
        {t('common.dailyNote')}
      </RoundButton>
      <div className="flex flex-col-reverse items-center gap-2">
        <RoundButton
          label={t(isFolded ? 'common.showActions' : 'common.hideActions')}
          aria-expanded={!isFolded}
          onClick={fold}
          className="grid size-touch place-items-center bg-surface/80"
        >
          <FoldIcon size={18} />
        </RoundButton>
        {actions.map(({ label, content, open }, position) => (
          <RoundButton
            key={label}
            label={label}
            onClick={open}
            className={`grid size-14 place-items-center bg-surface duration-300 ${folded}`}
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

const RoundButton = ({ label, className, ...button }: RoundButtonProps) => (
  <button
    type="button"
    aria-label={label}
    title={label}
    className={`relative rounded-full border text-soft shadow-float transition-[translate,scale,opacity,color] motion-reduce:transition-none hover:text-ink ${className}`}
    {...button}
  />
)

const BinWithCount = ({ count }: { count: number }) => (
  <>
    <Trash2 size={20} />
    <span className="absolute -top-1 -right-1 min-w-5 rounded-full bg-red px-1 text-xs/5 font-semibold text-ground">
      {count > 9 ? '9+' : count}
    </span>
  </>
)

/** How much of today is done. */
function CompletionRing() {
  const { actualTodayNonImportedTasks, actualTodayCompletedTasks, inboxCompletedTodayCount } = useAppContext()
  const total = actualTodayNonImportedTasks.length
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
        className="absolute size-14"
      />
      <ListChecks size={18} />
    </>
  )
}
