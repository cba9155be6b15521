import type { HushProfile } from '../../accounts'
import { charactersOf } from './characters'

/** The picture that signs what the user writes; null where a letter stands for it. */
export const avatarPicture = ({ avatar }: HushProfile): string | null =>
  /^data:image\/(png|jpeg|webp);base64,/.test(avatar) ? avatar : null

export const avatarLetter = ({ nickname }: HushProfile): string => charactersOf(nickname)[0] ?? '我'
