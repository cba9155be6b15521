import type { ChosenFileKind, DirectAccessBridge, PickAnswer } from '../../../platform/bridges'
import { runAfter } from '../../../platform/pageTime'
import { messageOf } from '../../../platform/shellAnswers'
import type { Connection, DirectAccessStatus } from './connection'

const patienceMs = 3 * 60_000

/** In which member of the status a chosen file beside the shared one stands. */
const sideFile = { users: 'roster', events: 'events' } as const

type Picker = 'pick' | 'pickFile' | 'createFile'

/** The shells' dialogs for the shared folder or file, and for the files beside it. */
export function createPickers(
  getBridge: () => DirectAccessBridge | null,
  connection: Connection,
  turnToNewPlace: () => Promise<void>,
) {
  function fail(pickError: string): null {
    console.error('[direct-access] folder pick failed:', pickError)
    connection.update({ pickError })
    return null
  }

  /** Takes the picker's answer, also one that comes after its time: the shell holds by it. */
  async function settle(kind: ChosenFileKind, answer: PickAnswer): Promise<DirectAccessStatus | null> {
    if (!answer) return null
    const { error, path, ...place } = answer
    if (error) return fail(path ? `${error} (${path})` : error)
    connection.update({ pickError: null })
    if (kind === 'snapshot') {
      await turnToNewPlace()
      connection.apply({ ...place, path })
      connection.setEnabled(true)
    } else connection.update({ [sideFile[kind]]: { ...place, path } })
    return connection.getSnapshot()
  }

  return async function pickBy(picker: Picker, kind: ChosenFileKind = 'snapshot'): Promise<DirectAccessStatus | null> {
    const bridge = getBridge()
    if (!bridge) return null
    if (!bridge[picker] || (kind !== 'snapshot' && !bridge[kind])) return fail('not available on this platform')
    let callOff = () => {}
    const silence = new Promise<null>(resolve => {
      callOff = runAfter(() => resolve(fail('the picker returned no result')), patienceMs)
    })
    async function ask(): Promise<PickAnswer> {
      try {
        // A folder is always the shared one: the shells refuse a call with more values than they expect.
        return (await (picker === 'pick' ? bridge?.pick?.() : bridge?.[picker]?.(kind))) ?? null
      } catch (error) {
        return { error: messageOf(error) }
      } finally {
        callOff()
      }
    }
    return Promise.race([ask().then(answer => settle(kind, answer)), silence])
  }
}
