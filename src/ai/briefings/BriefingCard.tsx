/*
 * Shows one briefing in one of two forms, chosen on each render from the text, progress and error
 * that the feature context holds under the feature's name. With none of the three it is a single
 * line offering to generate; with any of them it is the full card. It keeps no state of its own:
 * generating and dismissing are left to the callbacks, and it goes on rendering something until
 * its parent drops it.
 */
import { Sparkles, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { useFeatureContext } from '../../core'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import { AiCard, AwaitedText } from '../AiCard'
import type { BriefingFeature } from './keptBriefing'

/**
 * Translation keys, looked up by feature: a further briefing needs its entry here.
 */
const texts = {
  morningSummary: {
    title: 'app.morningBriefing',
    invitation: 'app.clickForAiBriefing',
    waiting: 'app.generatingBriefing',
  },
  eveningReflection: {
    title: 'app.eveningReflection',
    invitation: 'app.clickForEveningReflection',
    waiting: 'app.reflectingOnDay',
  },
} as const

interface BriefingCardProps {
  feature: BriefingFeature
  /**
   * Serves the first request and each later refresh alike.
   */
  onGenerate(): void
  onDismiss(): void
  /** What can be done about it, beneath the text. */
  children?: ReactNode
}

/** A few sentences about the day. Until the user asks for them, one line that offers them. */
export function BriefingCard({ feature, onGenerate, onDismiss, children }: BriefingCardProps) {
  const { t } = useTranslation()
  const { text, isAsking, error } = useFeatureContext().briefings[feature]
  const { title, invitation, waiting } = texts[feature]
  // An error alone is enough for the card, so a failed first attempt shows its message and the
  // refresh button instead of the bare offer.
  if (!text && !isAsking && !error) {
    return (
      <section aria-label={t(title)}>
        <div data-row className="flex rounded-md bg-accent-well text-sm">
          <button
            type="button"
            onClick={onGenerate}
            className="flex min-h-9 grow items-center gap-2 rounded-md py-1.5 pl-3 text-left font-medium text-accent hover:text-accent-strong pointer-coarse:min-h-touch"
          >
            <Sparkles size={16} className="shrink-0" />
            {t(invitation)}
          </button>
          <IconButton
            label={t('app.dismissForToday')}
            className="size-9! pointer-coarse:size-touch!"
            onClick={onDismiss}
          >
            <X size={16} />
          </IconButton>
        </div>
      </section>
    )
  }
  // While a new text is awaited, the old one stays in place unseen, together with the children,
  // and keeps the height. The eight lines count only when there is no text yet.
  return (
    <section aria-label={t(title)}>
      <AiCard
        title={t(title)}
        isAsking={isAsking}
        refreshLabel={t('app.regenerate')}
        onRefresh={onGenerate}
        dismissLabel={t('app.dismissForToday')}
        onDismiss={onDismiss}
      >
        {error && <p className="text-red wrap-anywhere">{error}</p>}
        <AwaitedText isAsking={isAsking} waitingLabel={t(waiting)} usualLength={8}>
          {text && (
            <>
              <p className="whitespace-pre-line wrap-anywhere select-text">{text}</p>
              {children}
            </>
          )}
        </AwaitedText>
      </AiCard>
    </section>
  )
}
