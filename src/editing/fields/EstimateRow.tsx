/*
 * Asks a model for the duration and tags of the title being typed and offers the answer for the
 * user to apply or dismiss. One button first asks and then applies, depending on whether there is
 * an estimate for the present words. Nothing reaches the draft before the second press.
 */
import { LoaderCircle, Sparkles, X } from 'lucide-react'
import { askForEstimate, useQuestion, wordsToEstimate } from '../../ai'
import { useAppContext, useFeatureContext, useWatched, useWatchedPart } from '../../core'
import { extractTags } from '../../lib/titleText'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'

/**
 * Each tag brings its own leading space, so the result can be put right behind a title; shown
 * alone, it is trimmed.
 */
const tagWords = (tags: string[]) => tags.map(tag => ` #${tag}`).join('')

/** How long a new task will take, and its tags, by a model. It holds for the title that was sent. */
export function EstimateRow() {
  const { t } = useTranslation()
  const app = useAppContext()
  const feature = useFeatureContext()
  const words = useWatchedPart(app.taskDraft, draft => wordsToEstimate(draft.newTask.title))
  // The words go back with the answer, so that it can be told later which title it belongs to.
  const { question, ask, forget } = useQuestion(async (words: string) => {
    const plans = { ...app.listsNow(), isVisibleForUser: feature.isVisibleForUser }
    return { words, ...(await askForEstimate(words, plans, feature.aiConfigNow())) }
  })
  const { isAsking, answer, error } = useWatched(question)
  // An answer for other words counts as none. If the title changes while the model is at work, the
  // answer is not offered and the button asks again.
  const estimate = !isAsking && answer?.words === words ? answer : undefined

  function press() {
    // Empty words end here without a question.
    if (!estimate) return words && ask(words)
    const { minutes, tags } = estimate
    app.setNewTask(task => {
      const present = extractTags(task.title)
      // Compared in lower case: with `home` in the title, the tags `Home` and `garden` add only `
      // #garden`. If none is missing, the title stays untouched, trailing spaces included.
      const missing = tags.filter(tag => !present.includes(tag.toLowerCase()))
      return {
        ...task,
        duration: minutes,
        title: missing.length ? task.title.trimEnd() + tagWords(missing) : task.title,
      }
    })
    forget()
  }
  const Icon = isAsking ? LoaderCircle : Sparkles
  return (
    <div className="flex flex-wrap items-center text-sm">
      <p role="status" className="min-w-0 wrap-anywhere not-empty:mr-2">
        {estimate &&
          [t('common.minutesShort', { count: estimate.minutes }), tagWords(estimate.tags).trim()]
            .filter(Boolean)
            .join(' · ')}
        {!isAsking && !estimate && error && <span className="text-red">{error}</span>}
      </p>
      {/* One button for all, so that it keeps the focus. */}
      <Button
        look="text"
        title={estimate ? undefined : t('settings.aiDurationEstimates')}
        disabled={!words}
        aria-disabled={isAsking}
        className={`min-h-9! px-2! disabled:bg-transparent pointer-coarse:min-h-touch! ${estimate ? '' : '-ml-2'}`}
        onClick={press}
      >
        {!estimate && <Icon size={16} className={isAsking ? 'motion-safe:animate-spin' : ''} />}
        {estimate ? t('common.apply') : t(isAsking ? 'task.estimating' : 'common.ai')}
      </Button>
      {estimate && (
        <IconButton
          label={t('common.dismiss')}
          className="size-9! pointer-coarse:size-touch!"
          onClick={({ currentTarget }) => {
            // The focus moves before the answer is forgotten, because that removes this button.
            // The first button in the row is the one that stays.
            currentTarget.parentElement?.querySelector('button')?.focus()
            forget()
          }}
        >
          <X size={16} />
        </IconButton>
      )}
    </div>
  )
}
