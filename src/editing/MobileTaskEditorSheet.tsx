/*
 * Draws the task form as a sheet that rises from the foot of the screen. useEditorView('sheet')
 * settles the heading, the button's label and the fields that TaskFields draws, while useFormEnd
 * supplies the ways to end the form. The main button submits the form, so that it and Enter in a
 * field both arrive at submit. A task of the inbox also gets schedule and sendToBucket, and one
 * that is being edited gets remove.
 */
import { CalendarPlus, Lightbulb, X } from 'lucide-react'
import { useId } from 'react'
import { useAppContext } from '../core'
import { Button } from '../ui/Button'
import { IconButton } from '../ui/IconButton'
import { Layer } from '../ui/Layer'
import { useHistoryBackClose } from '../ui/useHistoryBackClose'
import { useTranslation } from '../ui/useTranslation'
import { TaskFields, useEditorView } from './TaskFields'
import { useFormEnd } from './useFormEnd'

/** The task form on a phone. Its heading and its main button stay in sight. */
export function MobileTaskEditorSheet() {
  const { t } = useTranslation()
  const headingId = useId()
  const view = useEditorView('sheet')
  // Null or undefined while a new task is written, which then has no delete button. The dialog for
  // wide screens reads the same member.
  const { mobileEditingTask } = useAppContext()
  // The cross runs callOff, while closing through the browser's history runs leave, so the two
  // ways out stay apart.
  const { submit, leave, callOff, closing, remove, isOfInbox, schedule, sendToBucket } = useFormEnd()
  // The selector matches the class z-[90], a level above this sheet's 80. The doubled backslashes
  // leave single ones in the string, which CSS needs before the brackets.
  useHistoryBackClose({ key: 'tlTaskEditor', onClose: leave, coveredBy: '.z-\\[90\\]' })

  return (
    <Layer
      level={80}
      {...closing}
      aria-labelledby={headingId}
      backdrop={{ className: 'flex items-end bg-black/30' }}
      className="max-h-[85%] w-full short:max-h-full animate-appear scroll-pt-16 has-data-in-sight:scroll-pt-32 scroll-pb-24 overflow-y-auto overscroll-contain rounded-t-xl bg-surface shadow-float"
    >
      <div className="sticky top-0 z-1 flex items-center gap-2 rounded-t-xl bg-surface pt-2 pr-2 pl-4">
        <h2 id={headingId} className="grow text-lg font-semibold">
          {view.heading}
        </h2>
        <IconButton label={t('common.close')} onClick={callOff}>
          <X size={20} />
        </IconButton>
      </div>
      <form onSubmit={submit} className="grid grid-cols-1 gap-4 px-4 pt-2">
        <TaskFields view={view} isInSheet />
        <div className="sticky bottom-0 -mx-4 -mt-2 grid short:static bg-surface px-4 pt-2 pb-[calc(1rem+env(safe-area-inset-bottom))]">
          <Button type="submit" look="primary">
            {view.submitLabel}
          </Button>
        </div>
        {isOfInbox && (
          <>
            <Button look="text" onClick={schedule} className="relative -mt-6">
              <CalendarPlus size={18} />
              {t('common.schedule')}
            </Button>
            <Button look="text" onClick={sendToBucket} className="relative -mt-3">
              <Lightbulb size={18} />
              {t('bucket.sendToBucket')}
            </Button>
          </>
        )}
        {mobileEditingTask && (
          <Button
            look="danger"
            onClick={remove}
            className={`relative mb-[calc(1rem+env(safe-area-inset-bottom))] ${isOfInbox ? '-mt-3' : '-mt-6'}`}
          >
            {t('task.deleteTask')}
          </Button>
        )}
      </form>
    </Layer>
  )
}
