/*
 * Shows which note belongs to a goal or project and lets the user link, relink, open or unlink it.
 * The plan is looked up afresh on each render, so the view follows its link: a present note gets a
 * line with buttons, while a missing note or none gets a field for a name. Linking reports at once
 * whether it worked, and only success reaches the owner through the callback.
 */
import { NotebookText } from 'lucide-react'
import { useState } from 'react'
import { useFeatureContext, useSyncContext } from '../../core'
import { isComposing } from '../../lib/composition'
import { noteLinkOf } from '../../obsidian'
import { Button } from '../../ui/Button'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'

interface NoteLinkControlsProps {
  kind: 'goal' | 'project'
  id: string
  /**
   * Runs after a successful link, so the owner can move text that belongs in the note.
   */
  onLinked?(): void
}

/** Which note of the vault belongs to a goal or project. */
export function NoteLinkControls({ kind, id, onLinked }: NoteLinkControlsProps) {
  const { t } = useTranslation()
  const { goals, projects } = useFeatureContext()
  const { obsidianConfig, linkProjectNote, unlinkProjectNote, openInObsidian } = useSyncContext()
  const plan = (kind === 'goal' ? goals : projects).find(other => other.id === id)
  const link = noteLinkOf(plan)
  // Read just once, at the first render. For a missing note the field begins with its old name,
  // ready to be corrected.
  const [target, setTarget] = useState(link?.name ?? '')
  const [hasFailed, setFailed] = useState(false)
  // An existing link is shown even when the vault is switched off, so that it can still be
  // removed. The hooks stand above this return because React needs them in the same order on each
  // render.
  if (!plan || (!obsidianConfig?.enabled && !link)) return null

  const unlink = link && <Button onClick={() => unlinkProjectNote(kind, id)}>{t('noteLink.unlink')}</Button>
  if (link && !link.missing) {
    return (
      <div className="grid gap-1">
        <span className="text-sm text-soft">{t('noteLink.label')}</span>
        <div className="flex flex-wrap items-center gap-2">
          <span title={link.path} className="flex min-w-0 grow items-center gap-2">
            <NotebookText size={16} className="shrink-0 text-soft" />
            <span className="truncate">{link.name}</span>
          </span>
          <Button onClick={() => openInObsidian(link.name)}>{t('noteLink.open')}</Button>
          {unlink}
        </div>
        {link.pending && <p className="text-sm text-soft">{t('noteLink.pending')}</p>}
      </div>
    )
  }
  // A later success also clears the message of an earlier failure.
  function save() {
    const isLinked = linkProjectNote(kind, id, target)
    setFailed(!isLinked)
    if (isLinked) onLinked?.()
  }
  return (
    <div className="grid gap-2">
      {link && <p className="text-sm text-gold">{t('noteLink.missing', { name: link.name })}</p>}
      <TextField
        label={t('noteLink.label')}
        hint={t('noteLink.hint')}
        placeholder="Projects/House"
        value={target}
        onChange={event => setTarget(event.target.value)}
        onKeyDown={event => {
          // While an input method is composing, Enter confirms the word and must not link a
          // half-typed name.
          if (event.key !== 'Enter' || isComposing(event.nativeEvent)) return
          // These controls sit inside the editor's form, which Enter would otherwise submit.
          event.preventDefault()
          save()
        }}
        end={
          <Button look="text" className="shrink-0" onClick={save}>
            {t(link ? 'noteLink.relink' : 'noteLink.link')}
          </Button>
        }
      />
      {hasFailed && (
        <p role="alert" className="text-sm text-red">
          {t('noteLink.failed')}
        </p>
      )}
      {unlink}
    </div>
  )
}
