import { X } from 'lucide-react'
import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../core'
import { Button } from '../ui/Button'
import { IconButton } from '../ui/IconButton'
import { Layer } from '../ui/Layer'
import { useHistoryBackClose } from '../ui/useHistoryBackClose'
import { useKeyboardHeight } from '../ui/useKeyboardHeight'
import { TaskFields, useEditorView } from './TaskFields'
import { useFormEnd } from './useFormEnd'

/** The task form on a phone. It stays above the keyboard. */
export function MobileTaskEditorSheet() {
  const { t } = useTranslation()
  const headingId = useId()
  const view = useEditorView('sheet')
  const keyboardHeight = useKeyboardHeight()
  const { mobileEditingTask, closeEditor } = useAppContext()
  const { submit, remove } = useFormEnd()
  useHistoryBackClose({ key: 'tlTaskEditor', onClose: closeEditor, coveredBy: '.z-\\[90\\]' })

  return (
    <Layer
      level={80}
      onClose={closeEditor}
      aria-labelledby={headingId}
      backdrop={{ className: 'flex items-end bg-black/30', style: { paddingBottom: keyboardHeight } }}
      className="max-h-[85%] w-full animate-appear overflow-y-auto overscroll-contain rounded-t-xl bg-surface pb-[calc(1rem+env(safe-area-inset-bottom))] shadow-float"
    >
      <header className="sticky top-0 z-1 flex items-center gap-2 rounded-t-xl bg-surface pt-2 pr-2 pl-4">
        <h2 id={headingId} className="grow text-lg font-semibold">
          {view.heading}
        </h2>
        <IconButton label={t('common.close')} onClick={closeEditor}>
          <X size={20} />
        </IconButton>
      </header>
      <form onSubmit={submit} className="grid gap-4 px-4 pt-2">
        <TaskFields view={view} isInSheet />
        <div className="grid gap-2">
          <Button type="submit" look="primary">
            {view.submitLabel}
          </Button>
          {mobileEditingTask && (
            <Button look="danger" onClick={remove}>
              {t('task.deleteTask')}
            </Button>
          )}
        </div>
      </form>
    </Layer>
  )
}
