import { createHash, randomBytes } from 'node:crypto'
import type { Service } from './call'
import type { Store } from './store'

const hashOf = (token: string) => createHash('sha256').update(token).digest('hex')

/** The rows by which the planner and a notes vault speak to each other. */
export const notesApp = 'tolvane-bridge'

interface Device {
  id: number
  account: string
  app: string | null
}

interface ListedDevice extends Device {
  name: string
  lastSynced: number | null
}

/** Who may sync. Of a token only its hash is kept: it can be shown once. */
export function createDevices(store: Store) {
  const find = store.prepare('select id, account, app from devices where token_hash = ?')
  const accounts = store.prepare('select id from accounts')
  const list = store.prepare('select id, name, account, app, last_synced as lastSynced from devices order by id')
  const add = store.prepare('insert into devices (account, name, token_hash, app) values (?, ?, ?, ?)')
  const remove = store.prepare('delete from devices where id = ?')
  const addAccount = store.prepare('insert into accounts (id) values (?)')

  return {
    find: (token: string) => find.get(hashOf(token)) as Device | undefined,
    accounts: () => (accounts.all() as { id: string }[]).map(({ id }) => id),
    list: () => list.all() as ListedDevice[],
    /** Answers its token, which opens everything of the account, or one app only. */
    add(name: string, account: string, app: string | null = null) {
      // Short enough to be typed on a phone.
      const token = randomBytes(16).toString('hex')
      add.run(account, name, hashOf(token), app)
      return token
    },
    remove: (id: number) => remove.run(id).changes > 0,
    addAccount() {
      const id = randomBytes(5).toString('hex')
      addAccount.run(id)
      return id
    },
  }
}

/** At the end of each sync a device tells how far it has come: so its owner sees which ones are in use. */
export function createDeviceReports(store: Store): Service {
  const note = store.prepare('update devices set last_synced = ? where id = ?')

  return ({ method, path, device }) => {
    if (method !== 'POST' || path[0] !== 'sync' || path[2] !== 'device' || path.length > 3) return undefined
    note.run(Date.now(), device)
    return { body: { updated: true } }
  }
}
