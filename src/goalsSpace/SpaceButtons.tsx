/*
 * Floats a button for adding over the lower right corner of the space, and above it, if enabled,
 * one that opens the aspire dialog. What gets added is up to the caller; the tab only changes the
 * label here.
 */
import { Plus, Sparkles } from 'lucide-react'
import { useState } from 'react'
import { useAppContext } from '../core'
import { useTranslation } from '../ui/useTranslation'
import { AspireModal } from './AspireModal'
import type { SpaceTab } from './sidebar/GoalsTabs'

/**
 * Shape and shadow for both buttons; each brings its own colours.
 */
const round = 'grid size-14 place-items-center rounded-full shadow-float transition-colors'

/** They float above the foot of the space, whose next sibling they are. */
export function SpaceButtons({ tab, onAdd }: { tab: SpaceTab; onAdd(): void }) {
  const { t } = useTranslation()
  const { aspireEnabled, isMobile } = useAppContext()
  // The dialog is mounted only while this is true, so each opening starts afresh.
  const [isAspiring, setAspiring] = useState(false)
  const addLabel = t(tab === 'goals' ? 'common.addGoal' : 'common.addProject')
  // The buttons are positioned absolutely, so this wrapper takes up no height in the column. They
  // hang from its bottom edge and reach upwards over the panel.
  return (
    <div className="relative">
      <div className="absolute right-4 bottom-4 grid gap-3 desk:right-6">
        {aspireEnabled && (
          <button
            type="button"
            aria-label={t('aspire.title')}
            title={t('aspire.title')}
            onClick={() => setAspiring(true)}
            className={`bg-surface text-gold hover:bg-well ${round}`}
          >
            <Sparkles size={22} />
          </button>
        )}
        <button
          type="button"
          aria-label={addLabel}
          title={isMobile ? addLabel : `${addLabel} (N)`}
          onClick={onAdd}
          className={`bg-accent text-on-accent hover:bg-accent-strong ${round}`}
        >
          <Plus size={26} />
        </button>
      </div>
      {isAspiring && <AspireModal onClose={() => setAspiring(false)} />}
    </div>
  )
}
