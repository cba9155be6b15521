// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { obsidianEnding } from '../ending'
import { phoneVaultConfig, tellShell } from './shellSettings'

afterEach(() => vi.unstubAllGlobals())

it('takes the vault over that was chosen in a phone, and hands back what is set here', () => {
  const setVaultSettings = vi.fn()
  const getVaultConfig = () => '{"configured":true,"folder":"Daily"}'
  vi.stubGlobal('TolvaneIOS', {})
  vi.stubGlobal('TolvaneObsidian', { getVaultConfig, setVaultSettings })
  const config = phoneVaultConfig()
  expect(config).toEqual({
    enabled: true,
    dailyNotesPath: 'Daily',
    newNotesFolder: 'Tolvane',
    dailyNotePattern: 'yyyy-MM-dd',
  })
  tellShell({ ...config, newNotesFolder: '' }, null)
  expect(setVaultSettings).toHaveBeenCalledWith('Daily', 'yyyy-MM-dd', '')
})

it('leaves the next account no vault in a shell', async () => {
  const [clearVault, disconnect] = [vi.fn(), vi.fn()]
  vi.stubGlobal('TolvaneObsidian', { clearVault })
  vi.stubGlobal('DesktopShellBridge', { isDesktopShell: true, obsidian: { disconnect } })
  await obsidianEnding.end()
  expect([clearVault, disconnect].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
})

it('launches the editor after a write on a Mac, elsewhere only when it was asked for', () => {
  const setLaunchOnWrite = vi.fn()
  const shell = (platform: string) =>
    vi.stubGlobal('DesktopShellBridge', { isDesktopShell: true, platform, obsidian: { setLaunchOnWrite } })
  shell('darwin')
  tellShell(null, null)
  tellShell(null, 'off')
  shell('linux')
  tellShell(null, null)
  tellShell(null, 'on')
  expect(setLaunchOnWrite.mock.calls).toEqual([[true], [false], [false], [true]])
})
