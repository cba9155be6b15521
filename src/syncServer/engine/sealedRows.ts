import { withReadableLogins, withSealedLogins } from '../../sync/calendarLogins'
import type { SyncData } from '../../sync/merge/syncData'
import { ownNotesKey } from '../../sync/notesApart'
import type { VaultRow, WrittenRow } from '../client/vaultClient'
import { VaultError } from '../client/vaultError'
import type { Entity, PulledRow } from '../rows'

// Rows as the server holds them, and as this planner does.

export interface RowCipher {
  encrypt(value: unknown, entityId: string): Promise<string>
  decrypt(envelope: string, entityId: string): Promise<unknown>
}

/** The key of the calendars' logins: their passwords are sealed for this device alone. */
const loginsKey = 'calendarConfigByUser'

async function withLogins(entity: Entity, change: (data: SyncData) => Promise<SyncData>): Promise<Entity> {
  if (entity._kind !== 'singleton' || entity._key !== loginsKey) return entity
  return { ...entity, value: (await change({ [loginsKey]: entity.value }))[loginsKey] }
}

/** On its way, a user's own note is a kind of its own. */
const asSent = (entityId: string, entity: Entity): Entity =>
  entityId.startsWith(`${ownNotesKey}:`) ? { ...entity, _kind: ownNotesKey } : entity
const asHeld = (entity: Entity): Entity => (entity._kind === ownNotesKey ? { ...entity, _kind: 'dailyNotes' } : entity)

/** An envelope begins with random bytes, which tell it from all others. */
const markOf = (envelope: string) => envelope.slice(0, 16)

export type SealedRows = ReturnType<typeof createSealedRows>

export function createSealedRows({ encrypt, decrypt }: RowCipher) {
  /** What the server has taken from this page, by entity id. */
  const sent = new Map<string, string>()

  return {
    async seal(entityId: string, entity: Entity, now: Date): Promise<WrittenRow> {
      const envelope = await encrypt(asSent(entityId, await withLogins(entity, withReadableLogins)), entityId)
      return { entityId, envelope, createdAt: now.getTime() }
    },
    noteSent(rows: WrittenRow[]): void {
      for (const { entityId, envelope } of rows) sent.set(entityId, markOf(envelope))
    },
    isOwn: ({ entityId, envelope }: VaultRow) => sent.get(entityId) === markOf(envelope),
    /** Null when this device can't read it. */
    async open({ entityId, envelope, deleted, deletedAt }: VaultRow, own: SyncData): Promise<PulledRow | null> {
      // Without a readable time it is gone all the same.
      if (deleted) return { entityId, entity: null, deletedAt: Date.parse(deletedAt ?? '') || Number.POSITIVE_INFINITY }
      try {
        const entity = asHeld((await decrypt(envelope, entityId)) as Entity)
        return { entityId, entity: await withLogins(entity, data => withSealedLogins(data, own)), deletedAt: 0 }
      } catch (error) {
        if (error instanceof VaultError && error.code === 'ROW_DECRYPT_FAILED') return null
        throw error
      }
    },
  }
}
