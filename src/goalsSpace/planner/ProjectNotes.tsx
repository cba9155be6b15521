/*
 * Shows a project's notes either through the linked note or, if there is no link or its note is
 * missing, as the project's own description. The own notes pass typed text through useTypedNotes,
 * whose save ends in a store function that updates the project or creates it anew. Leaving the
 * field saves at once but closes it only later, after a check of where the focus went.
 */
import { useRef, useState } from 'react'
import { useBusyWhile, useFeatureContext } from '../../core'
import { NotesField, trimWhenDone, useTypedNotes } from '../../editing'
import type { Project } from '../../goals'
import { noteLinkOf } from '../../obsidian'
import { afterPress } from '../../ui/heldPress'
import { useTranslation } from '../../ui/useTranslation'
import { LinkedDescription } from '../LinkedDescription'
import { ownFields } from '../ownFields'

interface ProjectNotesProps {
  project: Project
  /** After Shift+Enter. */
  onFinish(): void
}

const fieldStyle = 'max-h-72 min-h-24 resize-none overflow-y-auto'

/** What there is to know about a project, wherever it is kept. */
export function ProjectNotes(props: ProjectNotesProps) {
  const { t } = useTranslation()
  const link = noteLinkOf(props.project)
  if (!link || link.missing) return <OwnNotes {...props} />
  return (
    <LinkedDescription
      link={link}
      placeholder={t('duzaruz.notesPlaceholder')}
      className={fieldStyle}
      onNoteSaved={props.onFinish}
    />
  )
}

function OwnNotes({ project, onFinish }: ProjectNotesProps) {
  const { t } = useTranslation()
  const { setProjects, updateProject, addProject } = useFeatureContext()
  const box = useRef<HTMLElement>(null)
  const stored = project.description ?? ''
  // The list is read when saving, not when rendering, since the project in the props may be gone
  // by then. Blank text for a deleted project is dropped, whereas for an existing one it is stored
  // and so clears the description.
  function store(typed: string) {
    const description = trimWhenDone(typed)
    if (setProjects.now().some(({ id }) => id === project.id)) updateProject(project.id, { description })
    // Deleted elsewhere while somebody wrote.
    else if (description) addProject({ ...ownFields(project), title: project.title, description })
  }
  const { text, setText, save } = useTypedNotes(`project:${project.id}`, stored, store, false)
  // Only the first render decides this: a project without notes opens ready for typing, one with
  // notes opens as text to read.
  const [isEditing, setEditing] = useState(!stored.trim())
  useBusyWhile(text !== stored)
  const isBlank = !text.trim()
  return (
    <section ref={box} title={isEditing ? undefined : t('duzaruz.clickToEditNotes')}>
      <p className="mb-1 text-sm text-soft">{t('task.notes')}</p>
      <NotesField
        label={t('task.notes')}
        placeholder={t('duzaruz.notesPlaceholder')}
        text={text}
        onChange={setText}
        isEditing={isEditing}
        onEdit={() => setEditing(true)}
        onLeave={() => {
          save()
          // Not when the focus is only in another window for a while.
          const close = () => box.current?.contains(document.activeElement) || setEditing(isBlank)
          // During a blur the next element does not have the focus yet, so the check has to wait
          // for a later task.
          setTimeout(() => afterPress(close))
        }}
        onFinish={() => {
          // Finishing closes the field without looking at the focus, unless it is blank: an empty
          // field stays open.
          save()
          setEditing(isBlank)
          onFinish()
        }}
        takesFocus={false}
        className={fieldStyle}
      />
    </section>
  )
}
