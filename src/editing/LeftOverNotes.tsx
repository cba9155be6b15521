import { NotebookPen } from 'lucide-react'
import { useState } from 'react'
import { useAppContext } from '../core'
import { parseNotes } from '../lib/notesMarkup'
import { useTranslation } from '../ui/useTranslation'
import { useNewTask } from './newTaskContext'
import { opensUnfolded } from './TaskModalNotesSection'

/** The beginning of notes, without their markup. */
const wordsOf = (notes = '') =>
  parseNotes(notes.slice(0, 500))
    .map(block => {
      if ('pieces' in block) return block.pieces.map(({ text }) => text).join('')
      return 'text' in block ? block.text : ''
    })
    .join(' ')

/**
 * The beginning of notes that came back with a new task. They lie folded at the foot of the form, and would go along
 * unseen under another title.
 */
export function LeftOverNotes({ isInSheet }: { isInSheet: boolean }) {
  const { t } = useTranslation()
  const { leftOver } = useAppContext()
  const { notes, subtasks } = useNewTask()
  // Settled as the form opens, so that folding them moves nothing. In a sheet or a low window, they lie below the edge.
  const [isShown] = useState(() => isInSheet || !opensUnfolded() || innerHeight < 720)
  const earlier = leftOver?.draft.newTask
  const words = [wordsOf(earlier?.notes), ...(earlier?.subtasks ?? []).map(({ title }) => title)]
  const text = words.filter(word => word.trim()).join(' · ')
  if (!isShown || !text) return null
  const isChanged = earlier?.notes !== notes || earlier?.subtasks !== subtasks
  return (
    // Its place stays empty, as the notes below are just being pressed.
    <p className={`flex items-center gap-2 text-sm text-soft ${isChanged ? 'invisible' : ''}`}>
      <NotebookPen size={16} aria-label={t('sched.notesSubtasks')} className="shrink-0" />
      <span className="truncate">{text}</span>
    </p>
  )
}
