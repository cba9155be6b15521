import type { IDBPDatabase } from 'idb'
import { kvStoreName, openKvDatabase } from '../../platform/kvDatabase'
import { observedStore, turnOfOthers } from '../../platform/localStore'
import { recordOf } from '../rules/items'
import { todoistDatabase } from '../storedKeys'
import type { TodoistCatalog, TodoistItem } from '../todoistTypes'

// Each item is stored by itself, so that a change writes only what has changed; all else is one record, with the cursor.
// A write comes as a whole or not at all: a cursor without its items would pass over their news for ever.

export interface CatalogStore {
  read(key: string): Promise<TodoistCatalog | undefined>
  write(key: string, catalog: TodoistCatalog): Promise<void>
  remove(key: string): Promise<void>
}

interface Head extends Omit<TodoistCatalog, 'items'> {
  /** Names the last write of any window. Catalogs of an earlier form have none: Todoist tells them anew. */
  turn?: string
}

/** Items are stored by their places, which keeps them in Todoist's order. */
interface PlacedItem {
  place: number
  item: TodoistItem
}

/** What the database holds, as far as this window knows. */
interface Held {
  key: string
  turn: string
  catalog: TodoistCatalog
  /** By the items' ids. */
  places: Map<string, number>
}

/** Between so many items, the page may draw. */
const pieceLength = 200

const placesFrom = (key: string, first = 0) => IDBKeyRange.bound([key, first], [key, Number.POSITIVE_INFINITY])

async function readHeld(database: IDBPDatabase, key: string, known?: Held): Promise<Held | undefined> {
  const { store } = database.transaction(kvStoreName)
  const { turn, ...rest } = ((await store.get(key)) ?? {}) as Head
  if (!turn) return undefined
  if (turn === known?.turn) return known
  const items: TodoistItem[] = []
  const places = new Map<string, number>()
  let piece: PlacedItem[]
  let next = 0
  do {
    piece = await store.getAll(placesFrom(key, next), pieceLength)
    for (const { place, item } of piece) {
      items.push(item)
      places.set(item.id, place)
      next = place + 1
    }
  } while (piece.length === pieceLength)
  return { key, turn, catalog: { ...rest, items: Object.fromEntries(items.map(item => [item.id, item])) }, places }
}

async function writeHeld(database: IDBPDatabase, key: string, catalog: TodoistCatalog, known?: Held): Promise<Held> {
  const { unwrap, wrap } = await import('idb')
  const { items, ...rest } = catalog
  const turn = crypto.randomUUID()
  const writing = database.transaction(kvStoreName, 'readwrite')
  // A promise for each of thousands of items would take longer than all else.
  const store = unwrap(writing.store)

  async function putChanges(): Promise<Map<string, number>> {
    const { turn: lastTurn } = ((await writing.store.get(key)) ?? {}) as Head
    const before = lastTurn === known?.turn ? known : undefined
    if (!before) store.delete(placesFrom(key))
    const places = new Map(before?.places)
    let next = ([...places.values()].at(-1) ?? -1) + 1
    for (const [id, place] of places) {
      if (Object.hasOwn(items, id)) continue
      store.delete([key, place])
      places.delete(id)
    }
    const changed = Object.values(items).filter(item => item !== recordOf(before?.catalog.items ?? {}, item.id))
    for (const [index, item] of changed.entries()) {
      const place = places.get(item.id) ?? next++
      places.set(item.id, place)
      const put = store.put({ place, item } satisfies PlacedItem, [key, place])
      if (index % pieceLength === pieceLength - 1) await wrap(put)
    }
    store.put({ ...rest, turn } satisfies Head, key)
    return places
  }
  const [places] = await Promise.all([putChanges(), writing.done])
  return { key, turn, catalog, places }
}

/** For one window. */
export function createCatalogStore(): CatalogStore {
  let held: Held | undefined
  let lastLook = -1
  /** For a browser without databases, or without room. The local store has none to spare: the next start reads anew. */
  const unstored = new Map<string, TodoistCatalog>()

  return {
    async read(key) {
      if (unstored.has(key)) return unstored.get(key)
      // Every few minutes somebody asks, mostly in vain. What slips through here, the next write notices.
      const look = turnOfOthers()
      if (held?.key === key && look === lastLook) return held.catalog
      lastLook = look
      const database = await openKvDatabase(todoistDatabase)
      held = database ? await readHeld(database, key, held) : undefined
      return held?.catalog
    },
    async write(key, catalog) {
      unstored.delete(key)
      try {
        const database = await openKvDatabase(todoistDatabase)
        if (!database) throw new Error('noDatabase')
        held = await writeHeld(database, key, catalog, held)
        // There earlier versions have put it.
        observedStore.remove(key)
      } catch {
        unstored.set(key, catalog)
      }
    },
    async remove(key) {
      unstored.delete(key)
      held = undefined
      const database = await openKvDatabase(todoistDatabase)
      if (!database) return
      const { store, done } = database.transaction(kvStoreName, 'readwrite')
      await Promise.all([store.delete(key), store.delete(placesFrom(key)), done])
    },
  }
}
