import { Trash2 } from 'lucide-react'
import { useAppContext } from '../../core'
import { useTranslation } from '../../ui/useTranslation'
import { setDragState, useDragState } from '../drag/dragStore'

/** Where something is dropped to be deleted: there only while a task is dragged or carried. */
export function TrashTarget() {
  const { isMobile, isTablet, trashFabRef, handleDragOverRecycleBin, handleDropOnRecycleBin } = useAppContext()
  const isDragged = useDragState(state => state.draggedTask !== null && state.dragSource !== 'routine')
  const isCarried = useDragState(
    ({ mobileDragTaskIdState, mobileDragIsRoutine }) =>
      mobileDragTaskIdState !== null && (isMobile ? !mobileDragIsRoutine : isTablet),
  )
  const isOver = useDragState(state => state.dragOverRecycleBin || state.mobileDragOverTrash)
  if (isDragged) {
    return (
      <Target
        isOver={isOver}
        className="bottom-6 left-1/2 -translate-x-1/2"
        onDragOver={handleDragOverRecycleBin}
        onDragLeave={() => setDragState({ dragOverRecycleBin: false })}
        onDrop={handleDropOnRecycleBin}
      />
    )
  }
  const place = isMobile
    ? 'left-4 bottom-[calc(4.5rem+env(safe-area-inset-bottom))]'
    : 'left-[calc(340px+1rem)] bottom-[calc(1.5rem+env(safe-area-inset-bottom))]'
  return isCarried && <Target ref={trashFabRef} isOver={isOver} className={place} />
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
      className={`fixed z-popover grid size-16 place-items-center rounded-full text-white shadow-float transition-[scale,background-color] ${isOver ? 'scale-110 bg-[color-mix(in_srgb,var(--color-red-600),black_25%)]' : 'bg-red-600'} ${className}`}
      {...target}
    >
      <Trash2 size={26} />
    </div>
  )
}
