import { deleteDB } from 'idb'

const patienceMs = 3000

/** Fails when some window still holds the database open after a while. It then goes as soon as that one lets go. */
export async function deleteDatabase(name: string): Promise<void> {
  const deletion = deleteDB(name)
  const tooLong = new Promise<never>((_, reject) => {
    setTimeout(() => reject(new Error('delete blocked (timed out)')), patienceMs)
  })
  await Promise.race([deletion, tooLong])
}
