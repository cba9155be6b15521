/*
 * Starts an installed Radicale in a folder and on a port given by `startInstalled`, with one user
 * and an empty calendar. The callback writes the user list and the configuration before it returns
 * the arguments for the program.
 */
import { existsSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { startInstalled } from './installedServer'

// A real CalDAV server, where Debian's Radicale is installed.

const program = '/usr/bin/radicale'
export const hasRadicale = existsSync(program)

const user = { username: 'ann', appPassword: 'correct-horse' }

/** `calendar` is the address of an empty one. */
export async function startRadicale() {
  const server = await startInstalled(program, async (folder, port) => {
    // One line of name and password, unhashed, to go with `htpasswd_encryption = plain` below.
    await writeFile(join(folder, 'users'), `${user.username}:${user.appPassword}\n`)
    const configuration = `
[server]
hosts = 127.0.0.1:${port}
[auth]
type = htpasswd
htpasswd_filename = ${folder}/users
htpasswd_encryption = plain
[storage]
filesystem_folder = ${folder}/calendars
`
    await writeFile(join(folder, 'config'), configuration)
    return ['--config', join(folder, 'config')]
  })
  const calendar = `${server.address}/${user.username}/todo`
  const Authorization = `Basic ${btoa(`${user.username}:${user.appPassword}`)}`
  // The calendar is made before the address is given out, so callers can write to it at once.
  await fetch(`${calendar}/`, { method: 'MKCALENDAR', headers: { Authorization } })
  return { ...server, calendar, user }
}
