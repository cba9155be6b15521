import { Trash2 } from 'lucide-react'
import { useAppContext } from '../../core'
import { useTranslation } from '../../ui/useTranslation'
import { setDragState, useDragState } from '../drag/dragStore'

/** Where something is dropped to be deleted: there only while a task is dragged or carried, on the round "+". */
export function TrashTarget() {
  const { isMobile, trashFabRef, handleDragOverRecycleBin, handleDropOnRecycleBin } = useAppContext()
  const isDragged = useDragState(state => state.draggedTask !== null && state.dragSource !== 'routine')
  const isCarried = useDragState(state => state.mobileDragTaskIdState !== null && !state.mobileDragIsRoutine)
  const isOver = useDragState(state => state.dragOverRecycleBin || state.mobileDragOverTrash)
  // In pixels: with larger text, it would come under the last of some cards side by side.
  const className = isMobile
    ? 'right-[12px] bottom-[calc(4.25rem+env(safe-area-inset-bottom))]'
    : 'right-[20px] bottom-5'
  if (isDragged) {
    return (
      <Target
        isOver={isOver}
        className={className}
        onDragOver={handleDragOverRecycleBin}
        onDragLeave={() => setDragState({ dragOverRecycleBin: false })}
        onDrop={handleDropOnRecycleBin}
      />
    )
  }
  return isCarried && <Target ref={trashFabRef} isOver={isOver} className={className} />
}

interface TargetProps extends React.ComponentProps<'div'> {
  isOver: boolean
}

function Target({ isOver, className, ...target }: TargetProps) {
  return (
    <div
      role="img"
      aria-label={useTranslation().t('app.recycleBin')}
      data-trash-target
      className={`fixed z-popover grid size-[64px] place-items-center rounded-full text-white shadow-float transition-[scale,background-color] ${isOver ? 'scale-110 bg-[color-mix(in_srgb,var(--color-red-600),black_25%)]' : 'bg-red-600'} ${className}`}
      {...target}
    >
      <Trash2 size={26} className="pointer-events-none" />
    </div>
  )
}
