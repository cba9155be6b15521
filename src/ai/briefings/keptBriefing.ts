import { record, text, type ValueOf } from '../../lib/recordKinds'

/** Of the morning and of the evening. */
export type BriefingFeature = 'morningSummary' | 'eveningReflection'

const briefingKind = record({ date: text, language: text, text, user: text }, ['date', 'text'])
export type Briefing = ValueOf<typeof briefingKind>

/** Null for what is no briefing: it can be written again. */
export function parseBriefingCache(stored: string): Briefing | null {
  try {
    return briefingKind(JSON.parse(stored)) ?? null
  } catch {
    return null
  }
}

/** The first ones didn't name their language: there was only English. */
export const briefingCacheMatches = ({ date, language = 'en' }: Briefing, today: string, shownIn: string) =>
  date === today && language === shownIn
