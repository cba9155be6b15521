import { isMap } from '../lib/isMap'
import { backupMembers, type StoredTexts } from './backupMembers'
import { madeByUser } from './madeByUser'
import { parseMap, parseStored } from './parseStored'

type Entry = Record<string, unknown>

const isList = (key: string) => madeByUser[key]?.form === 'list'
const entriesOf = (text: string | undefined): Entry[] => {
  const list = parseStored(text)
  return Array.isArray(list) ? list.filter(isMap) : []
}

/** Stored texts, with the records that older ones hold beside theirs. */
export function joinedTexts(texts: StoredTexts, older: StoredTexts): StoredTexts {
  const lists = Object.keys(madeByUser).filter(isList)
  // A task may stand in another list by now.
  const ids = new Set(lists.flatMap(key => entriesOf(texts[key]).map(({ id }) => id)))
  const joined = Object.keys(older).flatMap(key => {
    if (isList(key)) {
      const gone = entriesOf(older[key]).filter(({ id }) => !ids.has(id))
      return gone.length > 0 ? [[key, JSON.stringify([...entriesOf(texts[key]), ...gone])]] : []
    }
    if (madeByUser[key]?.form !== 'map') return []
    // An emptied note stays as an entry without a text.
    const present = Object.entries(parseMap(texts[key])).filter(([, entry]) => !isMap(entry) || entry.text !== '')
    return [[key, JSON.stringify({ ...parseMap(older[key]), ...Object.fromEntries(present) })]]
  })
  return { ...texts, ...Object.fromEntries(joined) }
}

/** The texts from which an automatic backup was made, as far as the user has made what they hold. */
export function textsInBackup(document: unknown): StoredTexts {
  const data = isMap(document) && isMap(document.data) ? document.data : {}
  const members = Object.entries(backupMembers).flatMap(([name, { key }]) =>
    key && isList(key) && data[name] ? [[key, JSON.stringify(data[name])]] : [],
  )
  return { ...(data.deviceSettings as StoredTexts | undefined), ...Object.fromEntries(members) }
}
