/*
 * Phone calls go through one helper that calls the native member by name and parses its answer,
 * while pickers wait for the shell to call a function on the global object. That global slot is
 * shared by the three pickers, so at most one of them is pending. A caller gets the desktop's
 * bridge if there is one, else a phone wrapper built on first demand and kept, else null.
 */
import {
  type ChosenFile,
  type DirectAccessBridge,
  desktopBridge,
  type FileAnswer,
  type FolderPaths,
  isIosShell,
  type LocationStatus,
  type PhoneDirectAccess,
  type PickAnswer,
  phoneDirectAccess,
} from '../../../platform/bridges'

// The shells' way to a folder or file that another app keeps in step. The desktop shell offers it as it is wanted here;
// what the phone shells offer is wrapped to be the same.

type Operation = keyof PhoneDirectAccess

/**
 * Text is read as JSON, so 'true' becomes true, while broken JSON and undefined become null. An
 * answer that is not text passes unchanged.
 */
function parse(answer: unknown): unknown {
  if (typeof answer !== 'string') return answer ?? null
  try {
    return JSON.parse(answer)
  } catch {
    return null
  }
}

interface WrapParts {
  native: Partial<PhoneDirectAccess>
  /** Where the shell calls back. */
  win: Pick<typeof globalThis, '__tlDirectAccessPicked'>
  platform: 'ios' | 'android'
}

export function createDirectAccessBridge({ native, win, platform }: WrapParts): DirectAccessBridge {
  // Called on the object itself: a native one refuses a detached function.
  const ask = <Answer>(operation: Operation, ...values: string[]) =>
    parse((native[operation] as (...values: string[]) => unknown)(...values)) as Answer

  /** A picker that is opened while another is ends that one. */
  const pickBy =
    (operation: 'pickFolder' | 'pickFile' | 'createFile') =>
    (...values: string[]) =>
      new Promise<PickAnswer>(resolve => {
        // The slot may still hold the finish of an earlier picker; calling it with null resolves
        // that promise before the slot is taken over.
        win.__tlDirectAccessPicked?.(null)
        const finish = (answer: string | null) => {
          // The slot is emptied only if it is still this picker's own, so a late finish can't
          // remove a newer one.
          if (win.__tlDirectAccessPicked === finish) win.__tlDirectAccessPicked = undefined
          resolve(parse(answer) as PickAnswer)
        }
        // Set before the native call, so that an answer given during the call finds it.
        win.__tlDirectAccessPicked = finish
        try {
          ask(operation, ...values)
        } catch {
          // After a call that throws, no callback can be counted on, so the promise ends here as
          // if nothing had been picked.
          finish(null)
        }
      })

  // Null, which also stands for broken JSON, becomes an error record, so callers get a kind to
  // look at.
  const readFile = (operation: Operation, ...path: string[]): FileAnswer =>
    ask<FileAnswer | null>(operation, ...path) ?? { kind: 'error', error: 'bad answer from the shell' }

  const chosenFile = (status: Operation, read: Operation, write: Operation, forget: Operation): ChosenFile => ({
    status: () => ask<LocationStatus | null>(status),
    read: () => readFile(read),
    write: text => ask<boolean>(write, text),
    forget: () => ask(forget),
  })

  const paths: FolderPaths = {
    list(dir) {
      const names = ask('listFiles', dir)
      return Array.isArray(names) ? names : null
    },
    read: path => readFile('readFile', path),
    write: (path, text) => ask<boolean>('writeFile', path, text),
    remove: path => ask<boolean>('deleteFileAt', path),
    makeDir: path => ask<boolean>('makeDir', path),
  }

  return {
    // A phone has no separate call for restoring: both members ask for the same status.
    restore: () => ask<LocationStatus | null>('status'),
    status: () => ask<LocationStatus | null>('status'),
    pick: native.pickFolder && pickBy('pickFolder'),
    pickFile: native.pickFile && pickBy('pickFile'),
    createFile: native.createFile && pickBy('createFile'),
    disconnect: () => ask('disconnect'),
    read: () => ask<FileAnswer | null>('read'),
    write: text => ask<boolean>('write', text),
    deleteFile: () => ask<boolean>('deleteSnapshot'),
    ...(platform === 'android'
      ? { paths }
      : {
          users: chosenFile('usersStatus', 'readUsers', 'writeUsers', 'forgetUsers'),
          events: chosenFile('eventsStatus', 'readEvents', 'writeEvents', 'forgetEvents'),
        }),
  }
}

let phone: DirectAccessBridge | undefined

export function getDirectAccessBridge(): DirectAccessBridge | null {
  const onDesktop = desktopBridge()?.directAccess
  if (onDesktop) return onDesktop
  const native = phoneDirectAccess()
  if (!native) return null
  phone ??= createDirectAccessBridge({ native, win: globalThis, platform: isIosShell() ? 'ios' : 'android' })
  return phone
}
