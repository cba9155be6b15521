import { type HyperZelvoSession, hyperZelvoIcon, sessionConfigOf, sessionItem } from '../../routines'

/** In the session's colour, drawn towards that of the text: dark ones could not be seen at night. */
export function SessionIcon({ session, size }: { session: HyperZelvoSession; size: number }) {
  const Icon = hyperZelvoIcon(sessionConfigOf(session.project)?.icon)
  const color = `color-mix(in srgb, ${sessionItem(session).colorHex}, var(--color-ink) 30%)`
  return <Icon size={size} color={color} className="shrink-0" />
}
