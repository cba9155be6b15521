/*
 * Draws a checklist card from the steps and the count of finished ones that the app context
 * supplies, and keeps no state of its own. Progress appears as a fraction beside the title and as
 * a bar above the list. The cross and the button at the foot call two separate actions, and the
 * card disappears once the context's flag turns false. The card gets no press handler as a whole,
 * so no covering button lies over these two.
 */
import { Check, Circle, Rocket, X } from 'lucide-react'
import { useAppContext } from '../../core'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { ProgressBar } from '../../ui/ProgressBar'
import { useTranslation } from '../../ui/useTranslation'
import { useClassic } from '../classicForm'
import { PanelCard } from './PanelCard'

/** The first steps, which tick themselves off as they are done anywhere in the planner. */
export function GettingStartedCard() {
  const { t } = useTranslation()
  const { showGettingStarted, gettingStartedItems, gettingStartedCompleteCount } = useAppContext()
  const { actions } = useClassic()
  // The hooks stand above this return because React needs them called in the same order on every
  // draw, whether or not the card shows.
  if (!showGettingStarted) return null
  // Both the fraction and the bar use this total: with 2 of 5 steps done, the title reads 2/5 and
  // the bar gets 40.
  const count = gettingStartedItems.length
  return (
    <PanelCard
      title={
        <span className="block pr-7">
          <Rocket size={16} className="mr-1.5 mb-0.5 inline text-accent" aria-hidden />
          <span className="mr-2">{t('gettingStarted.title')}</span>
          <span className="inline-block rounded-full bg-well px-2 text-xs/5 font-normal text-soft">
            {gettingStartedCompleteCount}/{count}
          </span>
        </span>
      }
    >
      <IconButton
        label={t('common.dismiss')}
        className="absolute top-0.5 right-0.5"
        onClick={actions.dismissGettingStarted}
      >
        <X size={16} />
      </IconButton>
      <ProgressBar value={Math.round((gettingStartedCompleteCount / count) * 100)} className="my-2" />
      {/* Close lines: today's next task stays in sight below them. */}
      <ul className="text-sm/4.5 wrap-anywhere">
        {gettingStartedItems.map(({ id, label, completed }) => (
          <li key={id} className={`flex items-start gap-2 py-0.5 ${completed ? 'text-soft line-through' : ''}`}>
            {completed ? (
              <Check size={16} className="mt-px shrink-0 text-green" aria-label={t('common.done')} />
            ) : (
              // As small as the mark of a list: a larger one asks to be pressed.
              <Circle size={6} strokeWidth={4} className="mx-1.25 mt-1.5 shrink-0 text-soft" aria-hidden />
            )}
            {label}
          </li>
        ))}
      </ul>
      <Button className="mt-2 w-full" onClick={actions.finishGettingStarted}>
        {t('gettingStarted.imGoodToGo')}
      </Button>
    </PanelCard>
  )
}
