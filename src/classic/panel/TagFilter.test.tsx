// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { TagFilterSwitch } from './TagFilter'

/**
 * Vitest hoists `vi.mock` above this line. That works because the name is read only when
 * `useAppContext` is called, at render.
 */
const setSelectedTags = vi.fn()
vi.mock('../../core', async load => ({
  ...(await load<object>()),
  useAppContext: () => ({
    allTags: ['home', 'trip', 'work'],
    filterableTags: ['home', 'work'],
    selectedTags: ['work'],
    setSelectedTags,
  }),
}))
vi.mock('../../ui/useTranslation', () => ({ useTranslation: () => ({ t: (key: string) => key }) }))

it('selects the tags of the bucket list, too, which it does not offer', () => {
  render(<TagFilterSwitch />)
  fireEvent.click(screen.getByText('common.selectAll'))
  // The setter got a function, so the test applies it to a selection; `work`, in both lists, must
  // come out once.
  const [select] = setSelectedTags.mock.lastCall ?? []
  expect(select(['work'])).toEqual(['work', 'home', 'trip'])
})
