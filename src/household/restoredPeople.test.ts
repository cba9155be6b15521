/*
 * Checks what a restore does to the people of a device and to the question of whose it is. Most
 * cases build the stored texts of a backup and of a device with `textsOf`, run `restore` and
 * compare the question that is left, where undefined means that none is stored. The last two tests
 * look at the merged list and at a restore that is taken back.
 */
import { expect, it } from 'vitest'
import { withoutRestoredQuestion, withRestoredPeople } from './restoredPeople'

const at = (day: number) => `2026-03-0${day}T08:00:00.000Z`
const user = (name: string, fields = {}) => ({ id: name, syncId: name, name, updatedAt: at(2), ...fields })
const [ann, bo] = [user('Ann'), user('Bo')]
const stranger = user('Xenia')
/**
 * Spread over a user, it replaces the date as well: a removal of day 3 is younger than the entries
 * of day 2.
 */
const removed = { deleted: true, updatedAt: at(3) }

/**
 * With null, both the list and the switch are missing; with an empty array both are stored, the
 * list as '[]'.
 */
const textsOf = (users: object[] | null, isShared = false, config = {}) => ({
  ...(users && { 'tolvane-users': JSON.stringify(users), 'tolvane-multi-user-enabled': String(isShared) }),
  ...(Object.keys(config).length > 0 && { 'tolvane-multi-user-config': JSON.stringify(config) }),
})
const ofHousehold = textsOf([ann, bo], true)
const ofOne = textsOf([])
/**
 * Holds no list at all, unlike `ofOne`. The restore then takes the device's own list for that of
 * the backup, so nobody on the device counts as a stranger.
 */
const earlier = textsOf(null)

function restore(file: Record<string, string>, device: Record<string, string>) {
  const texts = withRestoredPeople(file, device)
  expect(texts).not.toHaveProperty('tolvane-multi-user-enabled')
  // Keys that the restore doesn't return keep the device's value.
  const after = { ...device, ...texts }
  const [users, config] = ['tolvane-users', 'tolvane-multi-user-config'].map(key => JSON.parse(after[key] ?? 'null'))
  return { users, question: config?.question }
}

// Each row has a title, the backup, the device and the expected question. In the first, two people
// come from a backup with sharing on, which gives 'restored'; in the second the sharing is off,
// which gives 'shared'.
it.each([
  ['asks in a new browser', ofHousehold, {}, 'restored'],
  ['asks later where the sharing was off', textsOf([ann, bo]), {}, 'shared'],
  ['asks nobody who was alone', textsOf([ann], true), {}, 'shared'],
  ['knows nobody to ask', ofOne, {}, undefined],
  ['asks once the right file comes', ofHousehold, textsOf([stranger], false, { question: 'shared' }), 'restored'],
  ['goes on asking', textsOf([ann, bo]), textsOf([ann, bo], false, { question: 'restored' }), 'restored'],
  ['goes on asking after an earlier file', earlier, textsOf([ann, bo], false, { question: 'restored' }), 'restored'],
  ['asks nobody about strangers', ofOne, textsOf([ann, bo], false, { question: 'restored' }), 'shared'],
  ['leaves a device that has joined its question', ofOne, textsOf([ann, bo], false, { question: 'now' }), 'now'],
  ['also when its people come', ofHousehold, textsOf([ann], false, { question: 'now' }), 'now'],
  ['asks nothing on somebody’s device', ofHousehold, textsOf([ann], true, { meUserSyncId: 'Ann' }), undefined],
  ['asks nothing in the kitchen', ofHousehold, textsOf([stranger], true, { question: 'everybody' }), 'everybody'],
  ['asks nothing where nobody new comes', ofHousehold, ofHousehold, undefined],
  [
    'asks whose user has left',
    textsOf([ann, user('Bo', removed)]),
    textsOf([ann, bo], true, { meUserSyncId: 'Bo' }),
    'shared',
  ],
])('a restore %s', (_, file, device, question) => {
  expect(restore(file, device).question).toBe(question)
})

it('brings names that were missing, no older ones, and nobody who was removed', () => {
  // Looks like the entries `withFormerUsers` makes: no name, removed, dated 1970. The Bo of the
  // backup is younger and takes its place.
  const nameless = user('Bo', { name: '', deleted: true, updatedAt: new Date(0).toISOString() })
  const [anna, gone] = [user('Ann', { name: 'Anna', updatedAt: at(3) }), user('Cleo', removed)]
  const file = textsOf([ann, bo, user('Cleo')], true)
  expect(restore(file, textsOf([anna, nameless, gone])).users).toEqual([anna, bo, gone])
})

it('taken back, it asks nobody about strangers, and what somebody has answered stays', () => {
  const after = (question: string) => withoutRestoredQuestion(textsOf([ann], false, { usersPath: '/a', question }))
  expect(after('restored')).toEqual(textsOf(null, false, { usersPath: '/a', question: 'shared' }))
  expect(after('settled')).toEqual({})
})
