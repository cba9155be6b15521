// @vitest-environment happy-dom

import { act, renderHook } from '@testing-library/react'
import type { TFunction } from 'i18next'
import { afterEach, expect, it, vi } from 'vitest'
import type { SyncNotification } from '../core'
import { useRestore } from './useRestore'

// Takes `TolvaneNative` away again, so that a later test does not find a phone shell.
afterEach(() => void vi.unstubAllGlobals())

/**
 * `told` collects the message of each notification, in order, without title or type.
 */
function openRestore() {
  const told: string[] = []
  // `t` gives back the key, a space and the error. Without an error the space stays at the end,
  // and a nested text brings its own: hence 'backup.exportFailed backup.unknownError ' below.
  const input = {
    t: ((key: string, { error = '' } = {}) => `${key} ${error}`) as unknown as TFunction,
    setSyncNotification: ({ message }: SyncNotification) => told.push(message),
    reloadRuza: async () => ({ loaded: true, error: null }),
    readRuzaWorkingSet: () => [],
    restoreRuza: async () => ({ ok: true as const, value: true }),
  }
  const { result } = renderHook(() => useRestore(input))
  return { told, restore: result.current }
}

// Just an answer with `success` set to false is told, with its own reason if it has one.
it.each([
  ['{"success":true}', []],
  ['{"success":false,"error":"no space"}', ['backup.exportFailed no space']],
  ['{"success":false}', ['backup.exportFailed backup.unknownError ']],
  // Most shells say nothing.
  ['', []],
])('a phone shell that answers "%s" to the export', async (answer, messages) => {
  const shareFile = vi.fn(() => answer)
  vi.stubGlobal('TolvaneNative', { shareFile })
  const { told, restore } = openRestore()
  await act(restore.exportBackup)
  expect(shareFile).toHaveBeenCalledWith(
    expect.stringMatching(/^tolvane-backup-\d{4}-\d\d-\d\d\.json$/),
    expect.any(String),
  )
  expect(told).toEqual(messages)
})

it('tells each failure in the words of its place, and nothing when the user has called it off', async () => {
  // The failures below are logged as well, which would clutter the test's output.
  vi.spyOn(console, 'error').mockReturnValue()
  const { told, restore } = openRestore()
  const fail = (error: Error) => async () => {
    throw error
  }
  expect(await restore.restoreFrom('folder', fail(new DOMException('Closed', 'AbortError')))).toBe(false)
  expect(told).toEqual([])
  // A folder without a backup has a sentence of its own, so its message does not begin with
  // `backup.folderRestoreFailed`.
  await restore.restoreFrom('folder', async () => null)
  await restore.restoreFrom('folder', fail(new Error('gone')))
  await restore.restoreFrom('remote', fail(new Error('401')))
  // A local backup that is not found and a file that holds no JSON both arrive as an empty
  // document, and are refused with the same message.
  await restore.restoreFrom('local', async () => undefined)
  await restore.restoreBackup(new Blob(['no JSON']))
  expect(told.map(message => message.trim())).toEqual([
    'backup.folderBackupNotFound',
    'backup.folderRestoreFailed gone',
    'backup.remoteRestoreFailed 401',
    'backup.restoreFailed Invalid backup file format',
    'backup.restoreFailed Invalid backup file format',
  ])
})
