import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { createSnapshotRows } from '../src/accounts/hostedClient'
import { startStandIn } from './standIn'

// The real client against the stand-in: what passes here holds for the planner and for the project's schema.

let standIn: Awaited<ReturnType<typeof startStandIn>>
// Postgres starts and loads the schema in here, hence the longer limit.
beforeAll(async () => {
  standIn = await startStandIn()
}, 90_000)
afterAll(() => standIn.close())

/**
 * Nothing is stored, so several clients in one process stay separate accounts, and no refresh
 * timer outlives a test.
 */
const connect = (): SupabaseClient =>
  createClient(standIn.address, 'publishable', {
    auth: { persistSession: false, autoRefreshToken: false },
    // Node 20 has no WebSocket, and nothing here needs one.
    realtime: { transport: class {} as unknown as typeof WebSocket },
  })

async function register(email: string) {
  const client = connect()
  const { data } = await client.auth.signUp({ email, password: 'a password', options: { data: { nickname: 'Ann' } } })
  return { client, rows: createSnapshotRows(client), id: data.user?.id ?? '', session: data.session }
}

it('keeps one row for an account, and takes an update only on the version that it is based on', async () => {
  const { rows, id } = await register('ann@example.org')
  // An account without a row reads as null, not as an error.
  expect([await rows.version(id), await rows.read(id)]).toEqual([null, null])
  const first = await rows.insert(id, { tasks: '[]' })
  expect(first?.payload).toEqual({ tasks: '[]' })
  // Six digits are microseconds. Updates compare this very text with the column, so one cut to
  // three digits would no longer match.
  expect(first?.updated_at).toMatch(/\.\d{6}\+00:00$/)
  // A second insert answers null instead of throwing, and the read further down shows that it
  // changed nothing.
  expect(await rows.insert(id, {})).toBeNull()

  const version = await rows.update(id, { tasks: '[1]' }, first?.updated_at ?? '')
  // The update before has replaced the first version, so this one is out of date and must not
  // store `[2]`.
  expect(await rows.update(id, { tasks: '[2]' }, first?.updated_at ?? '')).toBeNull()
  expect(await rows.read(id)).toEqual({ payload: { tasks: '[1]' }, updated_at: version })
  expect(await rows.version(id)).toBe(version)
})

it("shows nobody another account's row, and nothing without a valid token", async () => {
  const ann = await register('owner@example.org')
  const version = (await ann.rows.insert(ann.id, { diary: 'mine' }))?.updated_at ?? ''
  const bob = await register('bob@example.org')
  // Another's row looks like a missing one: reading and updating give null, even with the right
  // version. Inserting for a foreign id is refused with an error, and so is reading without a
  // session.
  expect(await bob.rows.read(ann.id)).toBeNull()
  expect(await bob.rows.update(ann.id, {}, version)).toBeNull()
  await expect(bob.rows.insert(crypto.randomUUID(), {})).rejects.toMatchObject({ code: '42501' })
  await expect(createSnapshotRows(connect()).read(ann.id)).rejects.toMatchObject({ code: '42501' })
  // Sent by hand, as the client would use its own token. The last character is changed to a
  // different one; A and Q stand for 0 and 16 in base64, so they differ in more than the low bits
  // that decoding may drop.
  const forged = await fetch(`${standIn.address}/rest/v1/duzaruz_snapshots?select=payload`, {
    headers: { authorization: `Bearer ${ann.session?.access_token.replace(/.$/, last => (last === 'A' ? 'Q' : 'A'))}` },
  })
  expect(forged.status).toBe(401)
})

it('lets nobody set a version, nor store anything but an object', async () => {
  const { client, id } = await register('carl@example.org')
  const table = client.from('duzaruz_snapshots')
  // The row is the account's own, so only the named `updated_at` can be what is refused. No row is
  // left behind, and the next insert gets as far as the check on `payload`, 23514.
  const stamped = { user_id: id, payload: {}, updated_at: '2000-01-01T00:00:00Z' }
  expect((await table.insert(stamped)).error?.code).toBe('42501')
  expect((await table.insert({ user_id: id, payload: [] })).error?.code).toBe('23514')
})

it('signs up, in, on and out', async () => {
  const { client, session } = await register('Dora@example.org')
  expect(session?.user).toMatchObject({ email: 'dora@example.org', user_metadata: { nickname: 'Ann' } })
  // The address was registered with a capital D; in small letters it still counts as the same
  // account.
  const again = await connect().auth.signUp({ email: 'dora@example.org', password: 'another one' })
  expect(again.error?.message).toBe('User already registered')

  const signIn = (password: string) => connect().auth.signInWithPassword({ email: 'dora@example.org', password })
  expect((await signIn('wrong')).error?.message).toBe('Invalid login credentials')
  // Changing the password and refreshing need the session of `client`, so signing out comes last.
  expect((await client.auth.updateUser({ password: 'a new password' })).error).toBeNull()
  expect((await signIn('a new password')).data.user?.id).toBe(session?.user.id)
  expect((await client.auth.refreshSession()).data.user?.id).toBe(session?.user.id)
  expect((await client.auth.resetPasswordForEmail('dora@example.org')).error).toBeNull()
  expect((await client.auth.signOut({ scope: 'local' })).error).toBeNull()
})

it('gives no session where the mail address must be confirmed first', async () => {
  const email = 'unconfirmed@example.org'
  const { data, error } = await connect().auth.signUp({ email, password: 'a password' })
  // There is no error in this case: only the missing session tells that the account can't be used
  // yet.
  expect([error, data.session, data.user?.email]).toEqual([null, null, email])
})
