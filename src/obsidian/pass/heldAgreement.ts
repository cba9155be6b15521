/*
 * Holds one agreement in memory, with its place and a turn token in the store that tells windows
 * of each other's writes. `follow` comes before `keep`, as it sets the place to which `keep`
 * writes.
 */
import type { TextStore } from '../../platform/textStore'
import { agreementTurnKey as turnKey } from '../settings/obsidianConfig'
import { vaultPersonKey } from '../vaultPerson'
import { clearAgreement, readAgreement, writeAgreement } from './agreement'
import type { Agreement } from './passTypes'

// The agreement as this window holds it. Another window may have had the last turn.

export type HeldAgreement = ReturnType<typeof holdAgreement>

export function holdAgreement(store: TextStore) {
  let place = ''
  let turn: string | null = ''
  let agreement: Agreement = { notes: {} }

  return {
    now: () => agreement,
    /** Answers whether it was read anew. */
    async follow(wantedPlace: string): Promise<boolean> {
      // Read before the agreement: if another window writes meanwhile, this token is already old
      // and the next call reads again.
      const lastTurn = store.read(turnKey)
      if (place === wantedPlace && turn === lastTurn) return false
      agreement = await readAgreement(wantedPlace)
      place = wantedPlace
      turn = lastTurn
      return true
    },
    async keep(next: Agreement): Promise<void> {
      if (next === agreement) return
      const before = agreement
      agreement = next
      const ownTurn = crypto.randomUUID()
      try {
        await writeAgreement(place, before, next)
        // Announced only after the write has succeeded, so whoever sees the new token finds the
        // new agreement.
        store.write(turnKey, ownTurn)
        turn = ownTurn
      } catch (error) {
        console.error('Obsidian: failed to keep the agreement', (error as Error).name)
      }
    },
    async forget(): Promise<void> {
      await clearAgreement()
      store.remove(turnKey)
      store.remove(vaultPersonKey)
      agreement = { notes: {} }
      place = ''
      turn = ''
    },
  }
}
