/*
 * Draws the avatar of a profile as a round picture, or as the first character of the nickname
 * where `avatarPicture` finds no usable image data. Both forms share size and shape.
 */
import type { HushProfile } from '../../accounts'
import { avatarLetter, avatarPicture } from './avatar'

const sizes = { small: 'size-8 text-sm', normal: 'size-11 text-lg', large: 'size-18 text-2xl sm:size-24 sm:text-3xl' }

interface ProfileAvatarProps {
  profile: HushProfile
  size?: keyof typeof sizes
  /** Beside the nickname the picture says nothing new, and is silent. */
  withAlternative?: boolean
}

export function ProfileAvatar({ profile, size = 'normal', withAlternative }: ProfileAvatarProps) {
  const picture = avatarPicture(profile)
  const look = `${sizes[size]} shrink-0 rounded-full`
  if (picture) {
    return (
      <img src={picture} alt={withAlternative ? `${profile.nickname}的头像` : ''} className={`${look} object-cover`} />
    )
  }
  // The letter follows the rule of the picture: screen readers skip it unless `withAlternative` is
  // set.
  return (
    <span
      aria-hidden={!withAlternative}
      className={`${look} grid place-items-center bg-accent-well font-medium text-accent select-none`}
    >
      {avatarLetter(profile)}
    </span>
  )
}
