// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { obsidianEnding } from '../ending'
import { phoneVaultConfig, readShellChanges, tellShell } from './shellSettings'

// A shell left standing would still be there for the next test, which sets up its own.
afterEach(() => vi.unstubAllGlobals())

it('takes the vault over that was chosen in a phone, and hands back what is set here', () => {
  const setVaultSettings = vi.fn()
  // Names neither a pattern nor a folder for new notes, so the defaults expected below fill in.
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
  // The empty folder is handed on as empty, not replaced by the default.
  tellShell({ ...config, newNotesFolder: '' }, null)
  expect(setVaultSettings).toHaveBeenCalledWith('Daily', 'yyyy-MM-dd', '')
})

it('follows what is changed in the settings of the Android shell, and leaves what is typed here until then', () => {
  // Turned into text anew at each call, so altering this object acts as a change made in the
  // shell's settings.
  const shell = { configured: true, folder: 'Daily', pattern: 'yyyy-MM-dd' }
  vi.stubGlobal('TolvaneNative', {})
  vi.stubGlobal('TolvaneObsidian', { getVaultConfig: () => JSON.stringify(shell) })
  const former = { ...phoneVaultConfig(), dailyNotesPath: 'Former' }
  // Nothing was stored before, so each field counts as changed, and those that equal the config
  // drop out. This read also stores what the shell told, against which the next ones compare.
  expect(readShellChanges(former)).toEqual({ dailyNotesPath: 'Daily' })
  const typed = { ...phoneVaultConfig(), dailyNotesPath: 'Typed', newNotesFolder: 'Ideas' }
  expect(readShellChanges(typed)).toEqual({})
  shell.folder = 'Journal'
  // 'Ideas' stays out although the shell tells another folder: that field is the same as at the
  // last read.
  expect(readShellChanges(typed)).toEqual({ dailyNotesPath: 'Journal' })
  expect(readShellChanges(typed)).toEqual({})
})

it('leaves the next account no vault in a shell', async () => {
  const [clearVault, disconnect] = [vi.fn(), vi.fn()]
  vi.stubGlobal('TolvaneObsidian', { clearVault })
  // Both bridges stand at once, so a single end has to reach the phone's vault and the desktop's.
  vi.stubGlobal('DesktopShellBridge', { isDesktopShell: true, obsidian: { disconnect } })
  await obsidianEnding.end()
  expect([clearVault, disconnect].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
})

// Null means that no choice was made, and then the platform decides; 'on' and 'off' count on
// either. Without a config, nothing but this setting is told.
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
