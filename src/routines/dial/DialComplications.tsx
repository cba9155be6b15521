/*
 * Places the given items at the corners of the dial and opens a dialog for the one that is chosen.
 * The position in the array fixes the corner, and the dial's size in pixels picks one tier of
 * measures shared by buttons, icons and captions. Corner draws by the item's kind: a count with an
 * icon, a ring, or a habit. Opening stores only the item's key, so the dialog gets the current
 * item on each render and not a copy from the moment of the press.
 */
import { Check, Flag, Inbox } from 'lucide-react'
import { memo, type ReactNode, useState } from 'react'
import { ProgressRing } from '../../ui/ProgressRing'
import { useLongPress } from '../../ui/useLongPress'
import { useTranslation } from '../../ui/useTranslation'
import { HabitFace } from '../habits/HabitRing'
import { ComplicationDialog } from './ComplicationDialog'
import {
  type Complication,
  type ComplicationActions,
  type ComplicationTier,
  complicationTier,
  gaugeFigures,
  type HabitCounter,
} from './complications'

interface DialComplicationsProps {
  /**
   * In the order top left, top right, bottom left, bottom right; null leaves a corner empty
   * without moving the others.
   */
  items: (Complication | null)[]
  dialPx: number
  actions: ComplicationActions
}

const ringLook =
  'each:transition-[stroke-dasharray] each:duration-500 each:first:stroke-white/10 motion-reduce:each:transition-none'

/** On a circle outside the face, in its four corners. */
const reach = 1.2 * Math.SQRT1_2 * 50

/** Up to four small widgets around the dial. There is no room for them around a small one. */
export const DialComplications = memo(function DialComplications({ items, dialPx, actions }: DialComplicationsProps) {
  // Lives only as long as this component, so giving it a new key from outside shuts the dialog.
  const [openKey, setOpenKey] = useState<string | null>(null)
  const tier = complicationTier(dialPx)
  if (!tier) return null
  // An empty corner yields undefined, which doesn't equal the null of a closed dialog. If the
  // opened item leaves its corner, nothing is found and the dialog goes, too.
  const open = items.find(item => item?.key === openKey)
  // An odd index stands on the right, and the first two on top. The reach is about 42.4, so the
  // centres lie at 7.6% and 92.4% of the box: 60% of its width from the middle along the diagonal,
  // where the edge of a full circle is at 50%.
  return (
    <>
      {items.map(
        (item, corner) =>
          item && (
            <div
              key={item.key}
              className="pointer-events-auto absolute -translate-1/2 text-white"
              style={{
                left: `${50 + (corner % 2 ? reach : -reach)}%`,
                top: `${50 + (corner < 2 ? -reach : reach)}%`,
              }}
            >
              <Corner item={item} tier={tier} actions={actions} onOpen={() => setOpenKey(item.key)} />
            </div>
          ),
      )}
      {open && <ComplicationDialog item={open} actions={actions} onClose={() => setOpenKey(null)} />}
    </>
  )
})

interface CornerProps {
  item: Complication
  tier: ComplicationTier
  actions: ComplicationActions
  onOpen(): void
}

function Corner({ item, tier, actions, onOpen }: CornerProps) {
  const { t } = useTranslation()
  if (item.kind === 'habit') return <HabitCorner item={item} tier={tier} actions={actions} onOpen={onOpen} />
  if (item.kind === 'inbox' || item.kind === 'deadlines') {
    const label = t(item.kind === 'inbox' ? 'dial.inbox' : 'dial.deadlines')
    const Icon = item.kind === 'inbox' ? Inbox : Flag
    return (
      <>
        <button
          type="button"
          aria-label={`${label}${t('common.colon')}${item.items.length}`}
          onClick={onOpen}
          className="grid content-center justify-items-center rounded-full border border-white/15 leading-none hover:bg-white/10"
          style={{ width: tier.size, height: tier.size, fontSize: tier.count }}
        >
          <Icon size={tier.icon} className="text-white/60" />
          {item.items.length}
        </button>
        <Caption tier={tier}>{label}</Caption>
      </>
    )
  }
  const { part, whole, percent, isMet } = gaugeFigures(item)
  // The same part goes under two names, as the texts for done and aligned use different
  // placeholders.
  const values = { percent, done: part, aligned: part, total: whole }
  // All three entries are built before one is picked, so the project texts need a fallback for
  // items that have no project.
  const [label, name] = {
    done: [t('dial.done'), t('dial.doneLabel', values)],
    aligned: [t('dial.aligned'), t('dial.alignedLabel', values)],
    project: [
      item.kind === 'project' ? item.project.title : '',
      t('dial.projectLabel', { ...values, name: item.kind === 'project' ? item.project.title : '' }),
    ],
  }[item.kind]
  // The ring is capped at a full turn, so a fraction of 1.3 draws like 1. Its measures follow the
  // tier: at size 46 the radius is 17.48 and the check mark 16 px.
  return (
    <>
      <button
        type="button"
        aria-label={name}
        onClick={onOpen}
        className="relative grid place-items-center rounded-full leading-none hover:bg-white/10"
        style={{ width: tier.size, height: tier.size, fontSize: tier.count }}
      >
        <ProgressRing
          size={tier.size}
          radius={tier.size * 0.38}
          strokeWidth={3}
          progress={Math.min(1, item.fraction)}
          color={isMet ? 'rgb(34 197 94 / 0.75)' : 'rgb(255 255 255 / 0.55)'}
          className={`absolute inset-0 ${ringLook}`}
        />
        {isMet ? <Check size={Math.round(tier.size * 0.34)} color="#22c55e" /> : percent}
      </button>
      <Caption tier={tier}>{label}</Caption>
    </>
  )
}

/**
 * Hidden from screen readers, because the button beside it already carries a full label. Its
 * absolute position keeps it from shifting the centred button.
 */
const Caption = ({ tier, children }: { tier: ComplicationTier; children: ReactNode }) => (
  <span
    aria-hidden
    className="absolute top-full left-1/2 mt-1 line-clamp-2 w-max max-w-34 -translate-x-1/2 text-center leading-tight tracking-widest text-white/50 uppercase"
    style={{ fontSize: tier.caption }}
  >
    {children}
  </span>
)

/**
 * A press counts the habit up by one, and a long press opens its dialog. A habit with a source
 * opens the dialog either way, so its count isn't raised here.
 */
function HabitCorner({ item, tier, actions, onOpen }: CornerProps & { item: HabitCounter }) {
  const { t } = useTranslation()
  const { habit, count } = item
  // What the phone counts is only looked at.
  const press = useLongPress(() => (habit.source ? onOpen() : actions.incrementHabit(habit.id)), onOpen)
  return (
    <>
      <button
        type="button"
        data-ctx-menu
        title={habit.name}
        aria-label={t('dial.habitLabel', { name: habit.name, count, target: habit.target })}
        {...press}
        onContextMenu={event => {
          // Keeps the browser's own menu away. This handler stands after the spread, so it takes
          // precedence over one that the long press may bring.
          event.preventDefault()
          onOpen()
        }}
        className="block touch-manipulation rounded-full opacity-65 saturate-45 transition-[opacity,filter] duration-200 select-none hover:opacity-100 hover:saturate-100 focus-visible:opacity-100"
      >
        <HabitFace habit={habit} count={count} size={tier.size} />
      </button>
      <Caption tier={tier}>
        {count}/{habit.target}
      </Caption>
    </>
  )
}
