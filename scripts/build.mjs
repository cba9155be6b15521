import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { installPackages } from './install.mjs'

const record = '.built-from'

/** Changes with every source and every build setting, whether that comes from the environment or from an .env file. */
function fingerprint(environment) {
  const folders = ['src', 'public', 'scripts'].flatMap(folder =>
    readdirSync(folder, { recursive: true }).map(name => `${folder}/${name}`),
  )
  const files = readdirSync('.').filter(name =>
    /^(index\.html|vite\.config\.ts|package-lock\.json|\.env.*)$/.test(name),
  )
  const states = [...folders, ...files]
    .filter(name => !name.includes('.test.'))
    .map(name => ({ name, state: statSync(name) }))
    .filter(({ state }) => state.isFile())
    .map(({ name, state }) => [name, state.size, state.mtimeMs])
  const settings = Object.entries(environment).filter(([name]) => name.startsWith('VITE_'))
  return createHash('sha256')
    .update(JSON.stringify([states, settings.sort()]))
    .digest('hex')
}

/** Builds the page when something has changed since the last build. Answers whether there is an up-to-date one. */
export function buildPage(page = 'dist', settings = {}) {
  const environment = { ...process.env, ...settings }
  const inputs = fingerprint(environment)
  if (existsSync(`${page}/${record}`) && readFileSync(`${page}/${record}`, 'utf8') === inputs) return true
  console.log('Building the page …')
  // In a folder of its own until it is whole: a failed build leaves the last good one. Two at once don't mix either, so
  // Vite's lock against that isn't needed.
  const unfinished = `${page}-${process.pid}`
  const options = ['--outDir', unfinished, '--logLevel', 'warn', '--bypass-lock']
  const built =
    spawnSync(process.execPath, ['node_modules/vite/bin/vite.js', 'build', ...options], {
      stdio: 'inherit',
      // With "development", the page would carry React's own checks.
      env: { ...environment, NODE_ENV: 'production' },
    }).status === 0
  if (built) {
    writeFileSync(`${unfinished}/${record}`, inputs)
    rmSync(page, { recursive: true, force: true })
    renameSync(unfinished, page)
  }
  rmSync(unfinished, { recursive: true, force: true })
  return built
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  process.exitCode = installPackages() && buildPage() ? 0 : 1
}
