// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { Leaf } from 'lucide-react'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { useSyncContext } from '../../core'
import { catalogLoaders, type MessageCatalog } from '../../core/catalogs'
import { AppProvider, FeatureProvider, SyncProvider } from '../../core/contexts'
import { fetchedScreen } from '../../core/fetchedScreen'
import { changeUiLanguage, i18n, startTranslation } from '../../core/translation'
import { PhoneSettings } from '../../settings/phone/PhoneSettings'
import { SettingsModal } from '../../settings/SettingsModal'
import type { SettingsPage } from '../../settings/settingsPage'
import { usePlanner } from '../App'
import { settingsPages } from './settingsPages'

vi.mock('../../core/catalogs', async importActual => {
  const actual = await importActual<typeof import('../../core/catalogs')>()
  return { ...actual, catalogLoaders: { ...actual.catalogLoaders, de: vi.fn() } }
})
// Fetched late in an Android shell, it could outlive the tests.
vi.mock('../../intents/requests/requests', () => ({ answerPhone() {} }))
const loadGerman = vi.mocked(catalogLoaders.de as () => Promise<MessageCatalog>)

function Planner({ children }: { children: ReactNode }) {
  const { app, sync, feature } = usePlanner()
  return (
    <AppProvider value={app}>
      <SyncProvider value={sync}>
        <FeatureProvider value={feature}>{children}</FeatureProvider>
      </SyncProvider>
    </AppProvider>
  )
}

const Garden = ({ place }: { place: string }) => <p>Garden in the {place}</p>
const garden: SettingsPage = {
  title: 'settings.notifications',
  Icon: Leaf,
  section: 'trmnl',
  phone: { view: 'notifications', group: 'more' },
  Page: fetchedScreen(async () => ({ Garden }), 'Garden'),
}
const lost: SettingsPage = {
  title: 'settings.backups',
  Icon: Leaf,
  section: 'todoist',
  phone: { view: 'backups', group: 'sync' },
  Page: fetchedScreen((): Promise<{ Garden: typeof Garden }> => Promise.reject(new Error('offline')), 'Garden'),
}
const hidden: SettingsPage = { ...garden, title: 'settings.aiFeatures', section: 'ai', when: () => false }
const pages = [lost, garden, hidden]

const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))

beforeEach(async () => {
  localStorage.clear()
  await startTranslation()
  await changeUiLanguage('en')
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it('a row gives a feature its section in the dialog; one that can not be fetched leaves the others usable', async () => {
  render(<SettingsModal pages={pages} />, { wrapper: Planner })
  await screen.findByRole('button', { name: 'Backups' })
  press('Backups')
  expect((await screen.findByRole('alert')).textContent).toBe('Something went wrong')
  press('Notifications')
  expect(await screen.findByText('Garden in the dialog')).toBeTruthy()
  expect(screen.queryByRole('button', { name: 'AI Features' })).toBeNull()
})

it('and its page on the phone', async () => {
  render(<PhoneSettings pages={pages} />, { wrapper: Planner })
  press('Backups')
  await screen.findByRole('alert')
  press('Settings')
  press('Notifications')
  expect(await screen.findByText('Garden in the phone')).toBeTruthy()
})

it('the dot of automation intents follows their switch while the section is open', async () => {
  let isOn = false
  vi.stubGlobal('TolvaneNative', {
    getAutomationIntentsEnabled: () => isOn,
    setAutomationIntentsEnabled(on: boolean) {
      isOn = on
    },
  })
  const pages = settingsPages.filter(({ section }) => section === 'automationIntents')
  render(<SettingsModal pages={pages} />, { wrapper: Planner })
  const header = await screen.findByRole('button', { name: /^Automation/ })
  fireEvent.click(header)
  const toggle = await screen.findByRole('switch', { name: 'Enable automation intents' })
  for (const on of [true, false]) {
    fireEvent.click(toggle)
    expect([isOn, header.querySelector('.bg-green') !== null]).toEqual([on, on])
  }
})

it('the dot of the notes vault is blue during a pass, and that of Todoist says what it means', async () => {
  localStorage.setItem('dar-adarave-obsidian-config', '{"enabled":true}')
  for (const key of ['tl-todoist-token-v1', 'tl-todoist-account-v1']) sessionStorage.setItem(key, '1')
  onTestFinished(() => sessionStorage.clear())
  let setStatus: ReturnType<typeof useSyncContext>['setObsidianSyncStatus'] | undefined
  const Status = () => {
    setStatus = useSyncContext().setObsidianSyncStatus
    return null
  }
  const pages = settingsPages.filter(({ section }) => section === 'obsidian' || section === 'todoist')
  render(
    <Planner>
      <SettingsModal pages={pages} />
      <Status />
    </Planner>,
  )
  expect(await screen.findByRole('button', { name: 'Todoist Sync Connected' })).toBeTruthy()
  const vault = screen.getByRole('button', { name: /^Obsidian/ })
  const isBlue = () => vault.querySelector('.bg-accent') !== null
  expect(isBlue()).toBe(false)
  act(() => setStatus?.('syncing'))
  // The dot may have been drawn a moment ago, and hear of it only now.
  await vi.waitFor(() => expect(isBlue()).toBe(true))
})

it('with a second language there is a choice, which the phone shell hears of once its texts are here', async () => {
  const setAppLocale = vi.fn()
  vi.stubGlobal('TolvaneNative', { getAppLocale: () => '{"tag":"en","supported":true}', setAppLocale })
  render(<SettingsModal pages={[]} />, { wrapper: Planner })
  const picker = await screen.findByLabelText<HTMLSelectElement>('Language')
  expect([...picker.options].map(option => option.text)).toEqual(expect.arrayContaining(['Deutsch', 'English']))

  loadGerman.mockRejectedValueOnce(new Error('offline'))
  fireEvent.change(picker, { target: { value: 'de' } })
  await screen.findByRole('alert')
  expect([i18n.language, setAppLocale.mock.calls]).toEqual(['en', []])

  loadGerman.mockResolvedValueOnce({ settings: { title: 'Einstellungen' } })
  fireEvent.change(picker, { target: { value: 'de' } })
  expect(await screen.findByRole('dialog', { name: 'Einstellungen' })).toBeTruthy()
  await vi.waitFor(() => expect(setAppLocale).toHaveBeenCalledExactlyOnceWith('de'))
})
