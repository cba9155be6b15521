// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import type { Project } from '../../goals'
import type { Vault } from '../vault'
import { useLinkedNotes } from './useLinkedNotes'

it('writes nothing into the vault about a project that is only somebody else’s', () => {
  // Both projects share one note path, a pending link and a description, so nothing but the
  // visibility test can tell them apart.
  const project = (id: string) =>
    ({
      id,
      title: id,
      obsidianNotePath: 'Projects/House.md',
      obsidianNoteLinkPending: 'x',
      description: id,
    }) as unknown as Project
  const vault = { pass: { textOf: () => '# House' } } as unknown as Vault
  const written: unknown[] = []
  const changed: string[] = []
  const { result } = renderHook(() =>
    useLinkedNotes({
      open: async () => vault,
      heldVault: () => vault,
      isEnabled: () => true,
      fail() {},
      // `push` answers the new length, so each write counts as one that found room. A false for
      // the link would hold the description back as well.
      write: operation => written.push(operation) > 0,
      goals: [],
      projects: [project('mine'), project('theirs')],
      updateGoal() {},
      updateProject: id => changed.push(id),
      isVisibleForUser: record => (record as Project).id === 'mine',
    }),
  )
  result.current.sendNoteLinks()
  expect(written).toMatchObject([{ targetId: 'mine' }, { content: 'mine' }])
  // 'mine' is updated twice, once to clear the pending link and once to empty the description,
  // hence the sets.
  expect(new Set(changed)).toEqual(new Set(['mine']))
})
