/*
 * Puts a project's icon and title above whatever the page adds as children. Both the heading and
 * the button style take their colours from --phase and --session, which an enclosing element must
 * set.
 */
import type { ReactNode } from 'react'
import type { Project } from '../../goals'
import { hyperZelvoIcon } from './hyperZelvoIcons'

/** For the one button that leads on, in the colour of the session. */
export const sessionButton = 'border-transparent! bg-(--phase)! text-ground! hover:opacity-85'

export function SessionHeading({ project, children }: { project: Project; children: ReactNode }) {
  // Without a config the lookup gets undefined and still has to return a component.
  const Icon = hyperZelvoIcon(project.hyperzelvo?.icon)
  return (
    <div className="grid justify-items-center gap-2 text-center">
      <span
        className="grid size-16 place-items-center rounded-lg text-(--phase)"
        style={{ backgroundColor: 'color-mix(in srgb, var(--session) 19%, transparent)' }}
      >
        <Icon size={32} />
      </span>
      <h2 className="text-xl font-semibold wrap-anywhere">{project.title}</h2>
      {children}
    </div>
  )
}
