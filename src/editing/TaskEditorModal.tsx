/*
 * Hosts TaskFields in a centred dialog. useEditorView('dialog') gives the texts and the fields,
 * and useFormEnd what submits, removes or moves the task, while the cancel button calls
 * closeEditor. Keys that are pressed outside a text field reach the form's onKeyDown, where ^
 * switches a task between all day and timed. An edited task adds the delete button, a new one the
 * line of key hints.
 */
import { Lightbulb } from 'lucide-react'
import { type KeyboardEvent, useId } from 'react'
import { useAppContext } from '../core'
import { isTextTarget } from '../lib/textTarget'
import { Button } from '../ui/Button'
import { IconButton } from '../ui/IconButton'
import { KeyCap } from '../ui/KeyCap'
import { Layer } from '../ui/Layer'
import { useTranslation } from '../ui/useTranslation'
import { toggledAllDay } from './editorModel'
import { useNewTask } from './newTaskContext'
import { TaskFields, useEditorView } from './TaskFields'
import { useFormEnd } from './useFormEnd'

/** The task form on wide screens. */
export function TaskEditorModal() {
  const { t } = useTranslation()
  const headingId = useId()
  const view = useEditorView('dialog')
  // The element of this component is made once, without props, so whatever changes in it has to
  // come from a context or a hook.
  const { setNewTask, mobileEditingTask, closeEditor } = useAppContext()
  const { openInInbox } = useNewTask()
  const { submit, closing, remove, isOfInbox, sendToBucket } = useFormEnd()

  // Inside a text field, a space and a ^ are ordinary letters, so those keys are left alone there.
  const onKeyDown = (event: KeyboardEvent) => {
    // React passes events along the tree of components, not that of the page, so currentTarget,
    // the form, may get keys from an element that it doesn't contain.
    const { key, target, currentTarget } = event
    // A picker's keys come here too, though it lies elsewhere in the page.
    if (isTextTarget(target) || !currentTarget.contains(target as Node)) return
    // Else the space bar scrolls, or presses whatever was pressed last.
    if (key === ' ') event.preventDefault()
    // Handing over the function lets it work on the latest draft. The one from useNewTask can be a
    // pass behind while a title is typed, and writing that back would undo letters. A task that
    // goes to the inbox has no all-day switch by key.
    if (key === '^' && !openInInbox) setNewTask(toggledAllDay)
  }
  return (
    <Layer
      level={80}
      {...closing}
      aria-labelledby={headingId}
      backdrop={{
        className:
          'grid has-data-in-sight:scroll-pt-16 scroll-pb-24 place-items-center overflow-y-auto overscroll-contain bg-backdrop p-6',
      }}
      className="w-full max-w-lg animate-appear rounded-xl bg-surface shadow-float"
    >
      <form onSubmit={submit} onKeyDown={onKeyDown} className="grid grid-cols-1 gap-4 px-6 pt-4 pb-5">
        <h2 id={headingId} className="text-lg font-semibold">
          {view.heading}
        </h2>
        <TaskFields view={view} isInSheet={false} />
        {/* In sight, however long the notes are. */}
        <div className="sticky -bottom-6 -mx-2 -my-3 flex gap-2 bg-surface px-2 py-3">
          <Button type="submit" look="primary" className="grow">
            {view.submitLabel}
          </Button>
          {isOfInbox && (
            <IconButton label={t('bucket.sendToBucket')} onClick={sendToBucket}>
              <Lightbulb size={20} />
            </IconButton>
          )}
          {mobileEditingTask && (
            <Button look="danger" onClick={remove}>
              {t('common.delete')}
            </Button>
          )}
          <Button onClick={closeEditor}>{t('common.cancel')}</Button>
        </div>
        {!mobileEditingTask && (
          <p className="text-center text-sm text-soft">
            <KeyCap>Enter</KeyCap> {view.submitLabel} • <KeyCap>Esc</KeyCap> {t('common.cancel')}
          </p>
        )}
      </form>
    </Layer>
  )
}
