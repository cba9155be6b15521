/*
 * Checks how the shells are told apart by the globals they leave on the window, and how `askPhone`
 * turns answers and failures into a record or null. Each case stubs only the globals it needs.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { askPhone, hasDeviceCalendars, isAndroidShell, isDesktopShell, isIosShell, isNativeShell } from './bridges'

// Without this, the globals of one case would still be there in the next, and a browser would look
// like a phone.
afterEach(() => vi.unstubAllGlobals())

const macBridge = { isDesktopShell: true, platform: 'darwin', getCalendarEvents: async () => ({}) }

// The last column lists the checks that must say yes. Windows keeps `getCalendarEvents` but gets
// no calendars, since these also need the platform "darwin".
it.each([
  ['a browser', {}, []],
  ['Android', { TolvaneNative: {} }, [isAndroidShell, isNativeShell, hasDeviceCalendars]],
  ['iOS', { TolvaneNative: {}, TolvaneIOS: true }, [isIosShell, isNativeShell, hasDeviceCalendars]],
  ['macOS', { DesktopShellBridge: macBridge }, [isDesktopShell, hasDeviceCalendars]],
  ['Windows', { DesktopShellBridge: { ...macBridge, platform: 'win32' } }, [isDesktopShell]],
])('tells %s', (_, globals, holding) => {
  for (const [name, value] of Object.entries(globals)) vi.stubGlobal(name, value)
  const flags = [isAndroidShell, isIosShell, isNativeShell, isDesktopShell, hasDeviceCalendars]
  // `filter` keeps the order of `flags`, so each row must name its checks in that order.
  expect(flags.filter(flag => flag())).toEqual(holding)
})

it('reads what the phone answers, and nothing where it fails', () => {
  expect(askPhone('getCalendars')).toBeNull()
  vi.stubGlobal('TolvaneNative', {
    success: true,
    shareFile(this: { success: boolean }, name: string, text: string) {
      // Reading `this.success` fails on a detached function, so the expected answer proves that
      // the call was made on the bridge.
      return JSON.stringify({ success: this.success, name, text })
    },
    getCalendars: () => 'no JSON',
    getPendingAction: () => null,
    getAppInfo() {
      throw new Error('gone')
    },
  })
  expect(askPhone('shareFile', 'a.json', '{}')).toEqual({ success: true, name: 'a.json', text: '{}' })
  expect(askPhone('getCalendars')).toBeNull()
  expect(askPhone('getPendingAction')).toBeNull()
  expect(askPhone('getAppInfo')).toBeNull()
})
