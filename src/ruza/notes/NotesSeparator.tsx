/*
 * Turns pulls, keys and double clicks into a new share and hands it to setShare, keeping none of
 * its own. A pull is measured against the box of body, while the arrow keys start from the present
 * share. Nothing is clamped here, so setShare has to bound what it gets. The reset button is there
 * only while the share differs visibly from the usual one.
 */
import { RotateCcw } from 'lucide-react'
import type { KeyboardEvent, PointerEvent, RefObject } from 'react'
import { useTranslation } from '../../ui/useTranslation'
import { notesShareLimits, usualNotesShare } from './notesShare'

const step = 0.05
const percent = (share: number) => Math.round(share * 100)

interface NotesSeparatorProps {
  /** What is shared out. */
  body: RefObject<HTMLElement | null>
  share: number
  setShare(share: number): void
}

/** Between two kinds of notes, to be pulled or moved by the arrow keys. A double click puts it back. */
export function NotesSeparator({ body, share, setShare }: NotesSeparatorProps) {
  const { t } = useTranslation()
  const [least, most] = notesShareLimits

  function pull(event: PointerEvent<HTMLElement>) {
    const { top, height } = body.current?.getBoundingClientRect() ?? { top: 0, height: 0 }
    // Only a captured pointer pulls, so mere hovering moves nothing. The height is 0 without a
    // body, too, and must not divide. With a top of 100 and a height of 600, a pointer at 400
    // gives 0.5.
    if (event.currentTarget.hasPointerCapture(event.pointerId) && height > 0) setShare((event.clientY - top) / height)
  }

  function onKeyDown(event: KeyboardEvent) {
    const targets: Partial<Record<string, number>> = {
      ArrowUp: share - step,
      ArrowDown: share + step,
      Home: least,
      End: most,
    }
    // Other keys, such as Tab, go on untouched. Those found here must neither scroll nor reach
    // handlers further up.
    const target = targets[event.key]
    if (target === undefined) return
    event.preventDefault()
    event.stopPropagation()
    setShare(target)
  }

  return (
    <div className="relative">
      {/* biome-ignore lint/a11y/useSemanticElements: a rule can't be moved */}
      <div
        role="separator"
        aria-orientation="horizontal"
        aria-label={t('ruza.view.resizeNotes')}
        aria-valuemin={percent(least)}
        aria-valuemax={percent(most)}
        aria-valuenow={percent(share)}
        tabIndex={0}
        onPointerDown={event => {
          // With the capture, moves keep arriving here when the pointer leaves the narrow strip.
          if (event.button === 0) event.currentTarget.setPointerCapture(event.pointerId)
        }}
        onPointerMove={pull}
        onDoubleClick={() => setShare(usualNotesShare)}
        onKeyDown={onKeyDown}
        className="group grid h-4 cursor-row-resize touch-none place-items-center pointer-coarse:h-touch"
      >
        <span className="h-px w-full bg-line transition-colors group-hover:bg-accent" />
      </div>
      {Math.abs(share - usualNotesShare) >= 0.005 && (
        <button
          type="button"
          title={t('ruza.view.resetNotesSplit')}
          aria-label={t('ruza.view.resetNotesSplit')}
          onClick={() => setShare(usualNotesShare)}
          className="absolute inset-y-0 right-4 my-auto grid size-6 place-items-center rounded-full border bg-surface text-soft hover:text-ink"
        >
          <RotateCcw size={12} />
        </button>
      )}
    </div>
  )
}
