/*
 * Writes the configuration, the folder of files and the password file for an Apache with WebDAV,
 * and starts it through `startInstalled`, which hands over the folder and port to be used. The
 * callback has to write all of them before it returns the arguments of the program. Callers can
 * ask `hasApache` first, and find the login to use in `user`.
 */
import { existsSync } from 'node:fs'
import { chmod, mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { startInstalled } from './installedServer'

// A real WebDAV server, where Debian's Apache is installed.

const program = '/usr/sbin/apache2'
const modules = '/usr/lib/apache2/modules'
/**
 * Without the module for WebDAV on a file system, Apache alone is not enough.
 */
export const hasApache = existsSync(program) && existsSync(`${modules}/mod_dav_fs.so`)

const user = { username: 'ann', appPassword: 'correct-horse' }
const needed = 'mpm_event authn_core authn_file authz_core authz_user auth_basic dav dav_fs dav_lock'

const configuration = (folder: string, port: number) => `
ServerRoot ${folder}
ServerName 127.0.0.1
Listen 127.0.0.1:${port}
PidFile ${folder}/pid
ErrorLog ${folder}/errors
${needed
  .split(' ')
  .map(name => `LoadModule ${name}_module ${modules}/mod_${name}.so`)
  .join('\n')}
User www-data
Group www-data
DavLockDB ${folder}/locks
DocumentRoot ${folder}/files
<Directory ${folder}/files>
  Dav On
  AuthType Basic
  AuthName plans
  AuthUserFile ${folder}/users
  Require valid-user
</Directory>
`

export async function startApache() {
  const server = await startInstalled(program, async (folder, port) => {
    await mkdir(join(folder, 'files'))
    // Run by root, Apache turns to a user of its own.
    for (const path of [folder, join(folder, 'files')]) await chmod(path, 0o777)
    // The `{SHA}` scheme wants the raw digest in Base64, not its hex form.
    const hash = Buffer.from(await crypto.subtle.digest('SHA-1', Buffer.from(user.appPassword))).toString('base64')
    await writeFile(join(folder, 'users'), `${user.username}:{SHA}${hash}\n`)
    await writeFile(join(folder, 'httpd.conf'), configuration(folder, port))
    return ['-f', join(folder, 'httpd.conf'), '-DFOREGROUND']
  })
  return { ...server, user }
}
