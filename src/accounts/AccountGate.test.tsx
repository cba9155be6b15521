// @vitest-environment happy-dom
import type { Session } from '@supabase/supabase-js'
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useEffect, useState } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { holdReload, isPageBusy, isPageUsed, isReloadHeld } from '../core'
import { sha256 } from '../lib/sha256'
import { observedStore, takeWriteTicket } from '../platform/localStore'
import { useAccount } from './AccountContext'
import { AccountGate } from './AccountGate'
import { type Fate, Service } from './accountSync.fixture'
import { takeMailLink } from './mailLink'

/**
 * vi.mock factories are lifted above the imports, so what they share has to be hoisted as well.
 * The mocks read these fields when they are called, which lets a test change the fate or the
 * session while the gate is already mounted.
 */
const outside = vi.hoisted(() => ({
  isTray: false,
  service: null as unknown as Service,
  fate: 'answered' as Fate,
  isSilent: false,
  session: null as Session | null,
  /** The sessions that were ended by their own tokens. */
  ended: [] as string[],
  // Does nothing until onAuthStateChange puts the listener of the mounted gate here; from then on
  // a call plays an event of the account service.
  tell: (_event: string, _session: Session | null) => {},
}))

vi.mock('../platform/trayWindow', () => ({ isTrayWindow: () => outside.isTray }))
vi.mock('../platform/locks', () => ({ underLock: (_: string, work: () => Promise<void>) => work() }))
// Reads as empty and forgets what it is given, so stored data in these tests lives in localStorage
// and in the service alone.
vi.mock('../platform/textDatabase', () => ({
  textDatabase: () => ({ read: async () => ({}), replace: async () => {} }),
}))
// The other exports of the module stay real; only those named in the answer below are replaced.
vi.mock('./hostedClient', async importActual => {
  const auth = {
    initialize: async () => ({ error: null }),
    onAuthStateChange(listener: typeof outside.tell) {
      outside.tell = listener
      // The microtask tells the first session after the caller has its subscription in hand, not
      // in the middle of subscribing. With isSilent set no event follows, which plays a service
      // that does not answer.
      if (!outside.isSilent) queueMicrotask(() => listener('INITIAL_SESSION', outside.session))
      return { data: { subscription: { unsubscribe() {} } } }
    },
    signOut: async () => ({ error: null }),
    async refreshSession() {
      outside.tell('TOKEN_REFRESHED', ann)
      return { data: { session: ann }, error: null }
    },
  }
  // `data: ann` fits because ann has a `user` of her own. Signing out by token only notes the
  // token, so a test can see which session was ended.
  const createBystander = () => ({
    auth: {
      getUser: async () => ({ data: ann, error: null }),
      admin: { signOut: async (token: string) => outside.ended.push(token) },
    },
  })
  // The fate is handed over as a function, not as a value: a test can change it after the rows
  // were created.
  const createSnapshotRows = () => outside.service.connect(() => outside.fate)
  return {
    ...(await importActual<object>()),
    hostedClient: { auth },
    createSnapshotRows,
    createBystander,
    mailRecoveryEnabled: true,
  }
})

const key = 'dar-adarave-tasks'
/**
 * tasks('old') is '[{"id":"old","title":"old"}]'. The same title gives the same text, so stored
 * data can be compared as plain strings.
 */
const tasks = (title: string) => JSON.stringify([{ id: title, title }])
const ann = { user: { id: 'ann', email: 'ann@example.org' } } as Session

beforeEach(() => {
  // The platform's digest answers from another thread, which knows nothing of the test's clock.
  vi.spyOn(crypto.subtle, 'digest').mockImplementation(async (_, data) => sha256(data as ArrayBuffer).buffer)
  vi.useFakeTimers()
  localStorage.clear()
  // The object is filled anew, not replaced, because the mocks hold on to this very one. A new
  // Service leaves rows and requests of the previous test behind.
  Object.assign(outside, {
    service: new Service(),
    isTray: false,
    fate: 'answered',
    isSilent: false,
    session: null,
    ended: [],
  })
})
// Unmounting comes first: the late write that Planner schedules then lands on the fake clock and
// is dropped with it, instead of reaching the storage of the next test.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

/** Shows what is stored, and writes it back when it has long been taken away. */
function Planner() {
  // Read once for each mounting. The heading therefore changes only when a fresh planner is
  // mounted, not when storage alone changes, and the tests tell the two apart by it.
  const [text] = useState(() => localStorage.getItem(key) ?? '')
  const { notice, reloadLocal } = useAccount()
  useEffect(() => {
    // The ticket is taken at mounting and used only after the planner is gone. Such a late write
    // must not bring the old text back over replaced data.
    const ticket = takeWriteTicket()
    return () => void setTimeout(() => ticket.write(key, text))
  }, [text])
  function replace(step: () => void) {
    return () => reloadLocal(step, () => '没有完成')
  }
  return (
    <main>
      <h1>{text}</h1>
      <input />
      <p>{notice}</p>
      <button type="button" onClick={replace(() => localStorage.setItem(key, tasks('new')))}>
        replace
      </button>
      <button
        type="button"
        onClick={replace(() => {
          throw new Error('full')
        })}
      >
        fail
      </button>
    </main>
  )
}

/**
 * The async form lets promises run between the timers, and act applies what they change before the
 * test looks at the page.
 */
const settle = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms))

/**
 * Storage has to be filled before the first drawing, since the planner reads it as it mounts.
 */
async function open(stored: Record<string, string> = {}) {
  for (const [name, text] of Object.entries(stored)) localStorage.setItem(name, text)
  render(
    <AccountGate endings={[]}>
      <Planner />
    </AccountGate>,
  )
  await settle(10)
}

const guest = { 'hush-planner-local-guest': 'true', [key]: tasks('old') }
const heading = () => screen.getByRole('heading').textContent

it('replaces stored data while no planner is there, and tells the next one of a failure', async () => {
  await open(guest)
  fireEvent.click(screen.getByText('replace'))
  await settle(10)
  // The late write of the first planner has had its turn by now, so a stored 'new' shows that it
  // was turned away.
  expect([heading(), localStorage.getItem(key)]).toEqual([tasks('new'), tasks('new')])

  vi.spyOn(console, 'error').mockImplementation(() => {})
  fireEvent.click(screen.getByText('fail'))
  await settle(10)
  expect(screen.getByText('没有完成')).toBeTruthy()
  // The notice belongs to one mounting: the next replacement that succeeds starts with an empty
  // one.
  fireEvent.click(screen.getByText('replace'))
  await settle(10)
  expect(screen.queryByText('没有完成')).toBeNull()
})

it('takes a session that comes by itself once nobody is typing', async () => {
  outside.service.put('ann', { [key]: tasks('from elsewhere') })
  await open({ ...guest, [key]: '[]' })
  // Focus alone counts as typing here. The session arrives, five seconds pass and the heading
  // stays '[]'; only after the blur does the account's text appear.
  screen.getByRole('textbox').focus()
  outside.tell('TOKEN_REFRESHED', ann)
  await settle(5000)
  expect(heading()).toBe('[]')
  screen.getByRole('textbox').blur()
  await settle(5000)
  expect(heading()).toBe(tasks('from elsewhere'))
})

it('lets a running timer end before the planner begins anew for another window, or goes with its session', async () => {
  Object.assign(outside, { session: ann })
  outside.service.put('ann', { [key]: tasks('old') })
  await open()
  let endTimer = holdReload()
  const stateKey = 'hush-planner-sync-state'
  localStorage.setItem(key, tasks('merged'))
  // Plays another window that has merged: the rest of the stored state stays as it is and only its
  // mark differs. Browsers send storage events to the other windows, not to the one that writes,
  // so the test sends the event itself.
  localStorage.setItem(stateKey, JSON.stringify({ ...JSON.parse(localStorage[stateKey]), mark: 'merge' }))
  fireEvent(window, new StorageEvent('storage', { key: stateKey, storageArea: localStorage }))
  // Storage already holds 'merged', but the held reload keeps the old planner on screen for all
  // ten seconds.
  await settle(10_000)
  expect(heading()).toBe(tasks('old'))
  endTimer()
  await settle(6000)
  expect(heading()).toBe(tasks('merged'))

  // The same wait for a session that has ended: the planner stays although nobody is signed in,
  // and the sign-in screen comes once the timer is over.
  endTimer = holdReload()
  outside.tell('SIGNED_OUT', null)
  await settle(10_000)
  expect(heading()).toBe(tasks('merged'))
  endTimer()
  await settle(6000)
  expect(heading()).toBe('欢迎回来')
})

it('keeps the page busy while the sign-in form is half filled', async () => {
  await open()
  expect(isPageBusy()).toBe(false)
  // Half an address is enough: any field with text in it makes the page busy, valid or not.
  fireEvent.input(screen.getByRole('textbox', { name: /邮箱/ }), { target: { value: 'ann@' } })
  expect(isPageBusy()).toBe(true)
})

it('lets a guest in when the account service stays silent', async () => {
  outside.isSilent = true
  await open()
  expect(screen.getByRole('status').textContent).toBe('正在打开你的空间…')
  await settle(5000)
  expect(screen.getByRole('status').textContent).toBe('暂时连接不上网络，请稍后重试。')
  fireEvent.click(screen.getByText('先本机体验'))
  // The sign-in title is gone, and the empty heading is that of a planner that found nothing
  // stored.
  expect(screen.getByRole('heading').textContent).toBe('')
})

it('says why the account can not be read, and leads back', async () => {
  Object.assign(outside, { session: ann, fate: 'request lost' })
  await open()
  expect(screen.getByRole('status').textContent).toBe('暂时无法读取云端资料：暂时连接不上网络，请稍后重试。')
  // The mocked signOut tells no event, so the way back to the sign-in screen can not depend on
  // one.
  fireEvent.click(screen.getByText('返回登录'))
  await settle()
  expect(heading()).toBe('欢迎回来')
})

it('keeps the open page while its account is out of reach, and not for data that can not go there', async () => {
  Object.assign(outside, { session: ann })
  const { service } = outside
  service.put('ann', { [key]: tasks('mine') })
  await open()
  // Changes the outside world, gives the gate 25 seconds to ask the account again, and answers
  // whether a reload is held back.
  const pull = async (change: object) => {
    Object.assign(outside, change)
    await settle(25_000)
    return isReloadHeld()
  }
  expect(await pull({ fate: 'answered' })).toBe(false)
  expect(await pull({ fate: 'request lost' })).toBe(true)
  expect(isPageUsed()).toBe(false)
  expect(await pull({ fate: 'answered' })).toBe(false)

  // The account answers, but with something that is no set of plans. That is no lost connection,
  // so nothing holds the page.
  service.put('ann', 'no plans')
  expect(await pull({})).toBe(false)
  service.put('ann', { [key]: tasks('mine') })
  await pull({})
  vi.spyOn(service, 'put').mockImplementation(() => {
    throw new Error('too large')
  })
  act(() => observedStore.write(key, tasks('changed')))
  expect(await pull({})).toBe(false)
  // The last request was an update, so the upload was really tried and failed, and still did not
  // hold the reload.
  expect(service.requests.slice(-2)).toEqual(['read', 'update'])
})

const linkAddress = '/?layout=classic#access_token=key&refresh_token=next&type=recovery'

it('lets no link sign anybody in without a yes, and keeps no key in the address', async () => {
  history.replaceState(null, '', linkAddress)
  takeMailLink()
  expect(location.href).not.toContain('key')
  // A copy of everything stored: neither the open question nor a refusal may change any of it.
  const before = { ...guest }
  await open(guest)
  expect(screen.getByText('ann@example.org')).toBeTruthy()
  expect({ ...localStorage }).toEqual(before)
  fireEvent.click(screen.getByText('取消'))
  await settle()
  // A refusal ends the link's own session by its access token, 'key', and the guest goes on with
  // the old plans.
  expect([outside.ended, heading(), { ...localStorage }]).toEqual([['key'], tasks('old'), before])

  location.hash = '#error=access_denied'
  takeMailLink()
  cleanup()
  await open()
  expect(screen.getByText(/已经失效/)).toBeTruthy()
})

it('asks for a new password after a recovery link, and only in its own tab', async () => {
  await open()
  // The event without a link taken in this tab: the planner opens as for any other session.
  act(() => outside.tell('PASSWORD_RECOVERY', ann))
  await settle(10)
  expect(screen.getByText('replace')).toBeTruthy()
  cleanup()

  history.replaceState(null, '', linkAddress)
  takeMailLink()
  await open()
  // The sign-in form behind the dialog has a button of the same name; the dialog is drawn after
  // it, so its button is the last.
  fireEvent.click(screen.getAllByText('登录').at(-1) as HTMLElement)
  await settle(10)
  expect(heading()).toBe('设置新密码')
  fireEvent.click(screen.getByText('返回我的空间'))
  expect(screen.getByText('replace')).toBeTruthy()
})

it('shows in the tray what the main window has opened, and asks the account nothing', async () => {
  Object.assign(outside, { session: ann, isTray: true })
  await open({ [key]: tasks('main') })
  expect(screen.getByRole('status').textContent).toBe('正在同步你的计划…')
  localStorage.setItem('hush-planner-account-owner', 'ann')
  // No settling follows the event: the planner has to be there as soon as the owner is known.
  act(() => {
    const change = { key: 'hush-planner-account-owner', newValue: 'ann', storageArea: localStorage }
    window.dispatchEvent(new StorageEvent('storage', change))
  })
  expect(heading()).toBe(tasks('main'))
  expect(outside.service.requests).toEqual([])
})
