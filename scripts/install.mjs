import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'

const packagesOf = lockfile => JSON.parse(readFileSync(lockfile, 'utf8')).packages

/** Some packages exist only for some machines, and npm leaves them out on the others. */
const isForOthers = ({ optional, os, cpu, libc }) =>
  optional && (libc || (os && !os.includes(process.platform)) || (cpu && !cpu.includes(process.arch)))

// Compared by content: a checkout touches the lockfile's time without changing a version.
function isInstalled() {
  const record = 'node_modules/.package-lock.json'
  if (!existsSync(record)) return false
  const installed = packagesOf(record)
  return Object.entries(packagesOf('package-lock.json')).every(
    ([path, entry]) =>
      path === '' || (installed[path] ? installed[path].version === entry.version : isForOthers(entry)),
  )
}

/** Installs what the lockfile names, when something else or nothing is there. Answers whether it is there now. */
export function installPackages() {
  if (isInstalled()) return true
  console.log('Installing packages …')
  // First from npm's own cache, which works without a network; it may not know the newest versions. Where NODE_ENV says
  // "production", npm would leave out what builds the page.
  const command = 'npm ci --include=dev --prefer-offline --loglevel=silent || npm ci --include=dev --loglevel=error'
  return spawnSync(command, { stdio: 'inherit', shell: true }).status === 0
}
