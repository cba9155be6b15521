import { flag, listOf, record, text, type ValueOf } from '../lib/recordKinds'

/** What the planner's user tells of themselves, stored under "hush-profile". */
export const profileKind = record({
  nickname: text,
  handle: text,
  /** An image as a data URL; without one the first character of the nickname is drawn. */
  avatar: text,
  quote: text,
  interests: listOf(text),
  onboarded: flag,
  updatedAt: text,
})
type StoredProfile = ValueOf<typeof profileKind>
export type HushProfile = Required<Omit<StoredProfile, 'updatedAt'>> & Pick<StoredProfile, 'updatedAt'>
/** The part of an account's session that the profile begins with. */
interface ProfileSource {
  user: { user_metadata?: { nickname?: unknown } }
}

export function defaultHushProfile(session?: ProfileSource | null): HushProfile {
  const nickname = session?.user.user_metadata?.nickname
  return {
    nickname: typeof nickname === 'string' && nickname ? nickname : '我的空间',
    handle: 'my-planner',
    avatar: '',
    quote: '把事情做小，日子会变亮。',
    interests: [],
    onboarded: false,
  }
}

/** One that another version has written may lack fields, and a guest's has no nickname of its own until they choose one. */
export function wholeProfile(stored: Partial<HushProfile>, defaults: HushProfile): HushProfile {
  const { nickname } = stored
  const isChosen = nickname !== undefined && nickname !== defaultHushProfile().nickname
  const interests = stored.interests ?? defaults.interests
  return { ...defaults, ...stored, interests, nickname: isChosen ? nickname : defaults.nickname }
}

/** Closing the first dialog stores a profile in which nothing is told. */
export const isUntouchedProfile = (profile: object) =>
  JSON.stringify({ ...defaultHushProfile(), ...profile, onboarded: false, updatedAt: undefined }) ===
  JSON.stringify(defaultHushProfile())
