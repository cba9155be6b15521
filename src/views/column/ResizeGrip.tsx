import type { PointerEvent } from 'react'

const stopHere = (event: { stopPropagation(): void }) => event.stopPropagation()

/** The lower edge of a block, to be pulled. With a mouse it shows under the pointer. */
export const ResizeGrip = ({ onPointerDown }: { onPointerDown(event: PointerEvent): void }) => (
  // biome-ignore lint/a11y/noStaticElementInteractions: a press on it is no press on the block
  // biome-ignore lint/a11y/useKeyWithClickEvents: the same
  <div
    data-resize-grip
    onPointerDown={onPointerDown}
    onClick={stopHere}
    onContextMenu={stopHere}
    className="pointer-events-auto absolute inset-x-1/3 -bottom-1 flex h-3 cursor-ns-resize touch-manipulation items-center justify-center select-none pointer-coarse:after:absolute pointer-coarse:after:-inset-x-2 pointer-coarse:after:top-0 pointer-coarse:after:-bottom-2"
  >
    {/* Unseen by its colour: with an opacity, each would be a layer of the page. A contrast theme must leave it that colour. */}
    <span className="h-1 w-12 max-w-full rounded-full forced-color-adjust-none transition-colors group-hover/block:bg-white/90 group-hover/block:shadow-card pointer-coarse:bg-white/70 pointer-coarse:shadow-card" />
  </div>
)
