/*
 * Lists the areas in their order and lets each be renamed, recoloured, moved or deleted, with a
 * button to add another. Changes go straight to the feature context, and the rows draw from what
 * comes back, so there is nothing to save at the end. The manager holds what concerns the rows
 * together: whose palette is open and which area was just added. Each row holds only its own
 * question about deleting.
 */
import { ChevronDown, ChevronUp, Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { useFeatureContext } from '../../core'
import { type Area, areasInOrder } from '../../goals'
import { defaultTaskColor } from '../../lib/taskColors'
import { Button } from '../../ui/Button'
import { ColorSwatches } from '../../ui/ColorSwatches'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import { useDeletions } from '../useDeletions'

/** Names, colours and the order of the areas of life. Everything counts at once. */
export function AreasManager() {
  const { t } = useTranslation()
  const { areas, addArea, reorderAreas } = useFeatureContext()
  // One id for the whole list, so opening a palette closes the one that was open in another row.
  const [paletteOf, setPaletteOf] = useState<string | null>(null)
  // Remembers the area just created, so that its row mounts with the cursor in the empty name
  // field. `autoFocus` acts on mounting only, so rows already there are not affected.
  const [addedId, setAddedId] = useState<string | null>(null)
  const ordered = areasInOrder(areas)

  // Moves one area by one place and hands over the ids of all areas in the new order. The caller
  // must keep the target within the list; the rows do so by offering no move up on the first and
  // none down on the last.
  function swap(place: number, step: -1 | 1) {
    // `map` makes a new array, so the `splice` below does not touch `ordered`.
    const ids = ordered.map(({ id }) => id)
    const [moved] = ids.splice(place, 1)
    // The place counts after the removal. With a, b, c, moving b up takes it out and puts it in at
    // 0: b, a, c. Moving a down leaves b, c and puts it in at 1, which is b, a, c again. A place
    // outside the list removes nothing, and then nothing is reordered.
    if (moved) reorderAreas(ids.toSpliced(place + step, 0, moved))
  }
  return (
    <div className="grid grid-cols-1 gap-2">
      {ordered.length === 0 && <p className="text-soft">{t('goals.noAreasYet')}</p>}
      {ordered.map((area, place) => (
        <AreaRow
          key={area.id}
          area={area}
          isNew={area.id === addedId}
          isPaletteOpen={paletteOf === area.id}
          onPalette={isOpen => setPaletteOf(isOpen ? area.id : null)}
          onMoveUp={place > 0 ? () => swap(place, -1) : undefined}
          onMoveDown={place < ordered.length - 1 ? () => swap(place, 1) : undefined}
        />
      ))}
      <Button className="border-dashed" onClick={() => setAddedId(addArea({ name: '' }).id)}>
        <Plus size={16} />
        {t('goals.addAreaCta')}
      </Button>
    </div>
  )
}

interface AreaRowProps {
  area: Area
  /** Its name is yet to be typed. */
  isNew: boolean
  /**
   * Controlled by the manager; the row asks for a change through `onPalette`.
   */
  isPaletteOpen: boolean
  onPalette(isOpen: boolean): void
  /**
   * Left out where the row cannot go further, which disables its button. A single area has neither
   * move.
   */
  onMoveUp?(): void
  onMoveDown?(): void
}

/**
 * The name field shows the stored name and writes back on each key press, so an empty name is
 * stored too while it is being retyped. An area without a colour falls back to the default one,
 * both in the dot and as the chosen swatch.
 */
function AreaRow({ area, isNew, isPaletteOpen, onPalette, onMoveUp, onMoveDown }: AreaRowProps) {
  const { t } = useTranslation()
  const { updateArea } = useFeatureContext()
  const { deleteArea } = useDeletions()
  // Kept in the row, so asking about one area leaves the others usable, and several can be asking
  // at once.
  const [isAsking, setAsking] = useState(false)
  return (
    <div className="rounded-md border">
      <div className="flex items-center">
        <IconButton
          label={t('goals.areaColor')}
          aria-expanded={isPaletteOpen}
          onClick={() => onPalette(!isPaletteOpen)}
        >
          <span className={`size-5 rounded-full ${area.color || defaultTaskColor}`} />
        </IconButton>
        <input
          // biome-ignore lint/a11y/noAutofocus: the press asked for it
          autoFocus={isNew}
          aria-label={t('goals.areaName')}
          placeholder={t('goals.areaName')}
          value={area.name}
          onChange={event => updateArea(area.id, { name: event.target.value })}
          className="min-h-touch w-full min-w-0 bg-transparent px-1 -outline-offset-2"
        />
        <IconButton label={t('goals.moveUp')} disabled={!onMoveUp} onClick={onMoveUp}>
          <ChevronUp size={18} />
        </IconButton>
        <IconButton label={t('goals.moveDown')} disabled={!onMoveDown} onClick={onMoveDown}>
          <ChevronDown size={18} />
        </IconButton>
        <IconButton label={t('goals.deleteArea')} onClick={() => setAsking(true)}>
          <Trash2 size={18} />
        </IconButton>
      </div>
      {isPaletteOpen && (
        <div className="px-3 pb-3">
          <ColorSwatches
            className="flex flex-wrap"
            color={area.color || defaultTaskColor}
            onChoose={color => {
              // Choosing stores the colour and closes the palette, so no further press is needed.
              updateArea(area.id, { color })
              onPalette(false)
            }}
          />
        </div>
      )}
      {isAsking && (
        <div className="flex flex-wrap items-center gap-2 px-3 pb-2 text-sm">
          <span className="grow">{t('goals.deleteAreaConfirm')}</span>
          <Button
            look="danger"
            onClick={() => {
              // The question is put away before the deletion starts, so it is not left standing if
              // the row is still there afterwards.
              setAsking(false)
              deleteArea(area.id)
            }}
          >
            {t('common.delete')}
          </Button>
          <Button look="text" onClick={() => setAsking(false)}>
            {t('common.cancel')}
          </Button>
        </div>
      )}
    </div>
  )
}
