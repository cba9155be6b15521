// @vitest-environment happy-dom
import { act } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { i18n } from '../../core/translation'
import { startApp } from './startApp'

vi.mock('../../core/catalogs', async importActual => {
  const actual = await importActual<typeof import('../../core/catalogs')>()
  const loaders = {
    ...actual.catalogLoaders,
    de: () => Promise.reject(new Error('offline')),
    fr: async () => ({ menu: { file: 'Fichier' } }),
  }
  return { ...actual, catalogLoaders: loaders }
})

it('starts in English when the texts fail to load, and sends the menu again in a new language', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const setApplicationMenuLabels = vi.fn()
  vi.stubGlobal('DesktopShellBridge', { setApplicationMenuLabels })
  localStorage.setItem('i18nextLng', 'de')
  history.replaceState(null, '', '/?layout=classic')
  document.body.innerHTML = '<div id="root"></div>'

  await act(async () => startApp())
  await vi.waitFor(() => expect(document.querySelector('#root h1')).not.toBeNull())
  expect(log).toHaveBeenCalledWith('Translations failed to load; continuing in English:', expect.anything())
  expect(setApplicationMenuLabels).toHaveBeenLastCalledWith(expect.objectContaining({ file: 'File', quit: 'Quit' }))

  await act(() => i18n.changeLanguage('fr'))
  expect(setApplicationMenuLabels).toHaveBeenLastCalledWith(expect.objectContaining({ file: 'Fichier', quit: 'Quit' }))
  expect(document.documentElement.lang).toBe('fr')
})
