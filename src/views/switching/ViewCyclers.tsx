/*
 * Draws the button that shows the present view and leads to the next one, in a desktop and a phone
 * form. Each form reads its own view mode and hidden views from the app context, works out the
 * cycle, and gives the shared button its texts and action. The button keeps no state: a press sets
 * the mode in the context, and the new mode comes back as its picture and label.
 */
import {
  type DesktopView,
  desktopCycleList,
  desktopViewLabelKeys,
  nextViewInCycle,
  type PhoneView,
  phoneCycleList,
  phoneViewLabelKeys,
  useAppContext,
  viewShortcutKeys,
} from '../../core'
import { withoutStop } from '../../lib/localeText'
import { useTranslation } from '../../ui/useTranslation'
import { ViewGlyph } from './ViewGlyph'

// The buttons in the corner of the timeline header that lead from one view to the next.

interface ViewButtonProps {
  view: DesktopView | PhoneView
  size: number
  label: string
  /**
   * Assistive technology reads this in place of the visible label, while the hint is the tooltip.
   */
  name: string
  hint: string
  onClick(): void
}

function ViewButton({ view, size, label, name, hint, onClick }: ViewButtonProps) {
  return (
    <button
      type="button"
      aria-label={name}
      title={hint}
      onClick={onClick}
      className="grid size-full min-h-touch min-w-touch place-content-center justify-items-center gap-1 rounded-sm px-0.5 transition-colors hover:bg-well"
    >
      <ViewGlyph view={view} size={size} />
      <span className="text-[0.625rem]/3 font-semibold text-soft uppercase">{label}</span>
    </button>
  )
}

export function DesktopViewCycler() {
  const { t } = useTranslation()
  const { canShowViewCycler, hiddenViews, effectiveViewMode, setViewMode } = useAppContext()
  // The same list feeds the shortcut keys in the tooltip and the step to the next view, so the
  // keys named there belong to the views that a press passes through.
  const views = desktopCycleList(canShowViewCycler, false, hiddenViews.desktop)
  const view = t(desktopViewLabelKeys[effectiveViewMode])
  return (
    <ViewButton
      view={effectiveViewMode}
      size={20}
      label={view}
      name={t('sched.viewAria', { view: withoutStop(view) })}
      hint={t('sched.viewTooltip', { view, keys: views.map(other => viewShortcutKeys[other]).join('/') })}
      onClick={() => setViewMode(nextViewInCycle(views, effectiveViewMode))}
    />
  )
}

export function PhoneViewCycler() {
  const { t } = useTranslation()
  const { hiddenViews, mobileViewMode, setMobileViewMode } = useAppContext()
  // Worked out once, for both the spoken name and the press, so that the button goes where its
  // name says.
  const next = nextViewInCycle(phoneCycleList(false, hiddenViews.mobile), mobileViewMode)
  const view = t(phoneViewLabelKeys[mobileViewMode])
  return (
    <ViewButton
      view={mobileViewMode}
      size={18}
      label={view}
      // With the word that the button shows: that is what somebody says to press it.
      name={`${withoutStop(view)}${t('common.stop')}${t('sched.switchToView', { view: t(phoneViewLabelKeys[next]) })}`}
      hint={t('sched.currentViewTap', { view: withoutStop(view) })}
      onClick={() => setMobileViewMode(next)}
    />
  )
}
