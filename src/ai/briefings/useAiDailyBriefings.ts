/*
 * Keeps the morning and the evening briefing in shared state, has them written on demand, and
 * hands out slices for storing them. The same inner hook serves both, with its own storage keys
 * for each. A kept briefing is shown if its day, language and user match the present ones;
 * otherwise it stays in state but its text is given as null. Dismissal is kept apart from the
 * text, so either can change alone.
 */
import { useEffect, useMemo } from 'react'
import { resolveUiLanguage, type StoredSlice, textSlice, useCommands, useSharedState, useWatched } from '../../core'
import { removeText } from '../../platform/localStore'
import type { AiConfig } from '../aiConfig'
import { useQuestion } from '../useQuestion'
import type { BriefingDay } from './briefingData'
import { type Briefing, type BriefingFeature, briefingCacheMatches, parseBriefingCache } from './keptBriefing'

interface BriefingsInput extends Omit<BriefingDay, 'now'> {
  today: string
  /** Others who use this device see other tasks. */
  meUserSyncId: string | null
  aiConfigNow(): AiConfig
}

/** What a model has written of today, which every window shows, and whether the user wants to see it. */
export function useAiDailyBriefings(input: BriefingsInput) {
  const morning = useBriefing('morningSummary', { text: 'morning-zelvo', dismissal: 'mz-dismissed' }, input)
  const evening = useBriefing('eveningReflection', { text: 'evening-zelvo', dismissal: 'ez-dismissed' }, input)
  const kept = { morningSummary: morning, eveningReflection: evening }

  // Removes an entry whose key differs from those of the slices above, so their stored dismissals
  // are untouched.
  useEffect(() => removeText('dar-adarave-morning-zelvo-dismissed'), [])

  return {
    briefings: useMemo(
      () => ({ morningSummary: morning.shown, eveningReflection: evening.shown }),
      [morning.shown, evening.shown],
    ),
    ...useCommands({
      /** Answers it, too, if it was written. */
      generateBriefing: (feature: BriefingFeature) => kept[feature].generate(),
      keepBriefing: (feature: BriefingFeature, briefing: Briefing) => kept[feature].keep(briefing),
      dismissBriefing: (feature: BriefingFeature) => kept[feature].dismiss(),
    }),
    slices: [...morning.slices, ...evening.slices],
  }
}

function useBriefing(feature: BriefingFeature, names: { text: string; dismissal: string }, input: BriefingsInput) {
  const { today, language, aiConfigNow } = input
  // A briefing without a user has `undefined` here, and the strict comparison below would never
  // match it with null.
  const user = input.meUserSyncId ?? undefined
  const [briefing, setBriefing] = useSharedState<Briefing | null>(null)
  const [dismissedOn, setDismissedOn] = useSharedState<string | null>(null)
  // The writing code is loaded when first asked for. `now` is taken at that moment too, not when
  // the page was rendered.
  const { question, ask } = useQuestion(async () => {
    const { writeBriefing } = await import('./writeBriefing')
    setBriefing({ ...(await writeBriefing(feature, { ...input, now: new Date() }, aiConfigNow())), user })
  })
  const { isAsking, error } = useWatched(question)
  const isOfToday =
    briefing !== null && briefing.user === user && briefingCacheMatches(briefing, today, resolveUiLanguage(language))
  const shownText = isOfToday ? briefing.text : null

  const slice: StoredSlice = {
    key: `dar-adarave-${names.text}`,
    now: setBriefing.now,
    // Null is passed through as null; stringifying it would store the word "null" as a text.
    text: (value: Briefing | null = setBriefing.now()) => value && JSON.stringify(value),
    load: stored => setBriefing(parseBriefingCache(stored)),
    clear: () => setBriefing(null),
    take: value => setBriefing(value as Briefing),
    isWhole: true,
    deviceOnly: true,
  }
  const dismissal = textSlice(`dar-adarave-${names.dismissal}`, setDismissedOn)
  return {
    shown: useMemo(
      () => ({ text: shownText, isAsking, error, isDismissed: dismissedOn === today }),
      [shownText, isAsking, error, dismissedOn, today],
    ),
    // Each written briefing is a new object, so an unchanged reference after asking means that
    // none was set, and the caller gets null. Even a briefing with the same words counts as new.
    async generate() {
      const before = setBriefing.now()
      await ask()
      const written = setBriefing.now()
      return written === before ? null : written
    },
    keep: setBriefing,
    // Stores the day instead of a flag, so the dismissal lapses by itself when `today` moves on.
    dismiss: () => setDismissedOn(today),
    slices: [slice, { ...dismissal, clear: () => setDismissedOn(null), deviceOnly: true }],
  }
}
