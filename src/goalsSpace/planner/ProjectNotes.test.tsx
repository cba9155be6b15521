// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import type { Project } from '../../goals'
import { ProjectNotes } from './ProjectNotes'

/**
 * vi.mock is moved above the imports, so the object its factory hands out is created with
 * vi.hoisted to exist in time.
 */
const features = vi.hoisted(() => ({ setProjects: { now: vi.fn() }, addProject: vi.fn(), updateProject: vi.fn() }))
// Only the feature context is replaced; whatever else the component takes from core stays real.
vi.mock('../../core', async importOriginal => ({
  ...(await importOriginal<object>()),
  useFeatureContext: () => features,
}))
vi.mock('../../ui/useTranslation', () => ({ useTranslation: () => ({ t: (key: string) => key, i18n: {} }) }))

it('keeps what was typed for a project that was deleted elsewhere meanwhile, in a new one', () => {
  const project: Project = { id: 'roof', title: 'Roof', status: 'active', createdAt: '', updatedAt: '' }
  features.setProjects.now.mockReturnValue([project])
  const { unmount } = render(<ProjectNotes project={project} onFinish={() => {}} />)
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'Ask Tom' } })
  // Typing has stored nothing yet. The list is read at the moment of saving, which is the unmount
  // here, so this later answer decides.
  features.setProjects.now.mockReturnValue([])
  unmount()
  expect(features.updateProject).not.toHaveBeenCalled()
  // The new project takes over title and status, but neither the old id nor the old times.
  expect(features.addProject).toHaveBeenCalledExactlyOnceWith({
    title: 'Roof',
    status: 'active',
    description: 'Ask Tom',
  })
})
