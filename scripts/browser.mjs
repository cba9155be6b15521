import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { run } from './run.mjs'

const programs = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const windowless = 'chromium-headless-shell'
// Without them, Chinese texts and emoji are boxes.
const fonts = ['fonts-noto-cjk', 'fonts-noto-color-emoji']

export const onPath = name =>
  process.env.PATH.split(delimiter)
    .map(folder => join(folder, name))
    .find(existsSync)

async function findChromium() {
  const { chromium } = await import('@playwright/test')
  const files = [process.env.CHROMIUM, ...programs.map(onPath), chromium.executablePath()]
  return files.find(file => file && existsSync(file))
}

// Other systems than Debian's have no dpkg, and bring such fonts along.
function lacksPackage(name) {
  const { error, stdout } = spawnSync('dpkg', ['-s', name], { encoding: 'utf8' })
  return !error && !stdout.includes('ok installed')
}

function install(packages) {
  if (process.getuid?.() !== 0 || !onPath('apt-get')) return false
  console.log(`Installing ${packages.join(', ')} …`)
  process.env.DEBIAN_FRONTEND = 'noninteractive'
  run('apt-get', 'update', '-qq')
  return run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', ...packages)
}

/** Finds or installs these packages, each of which names its program if it has one. Answers whether all are there. */
export function preparePrograms(packages) {
  const missing = Object.keys(packages).filter(name => (packages[name] ? !onPath(packages[name]) : lacksPackage(name)))
  if (missing.length === 0 || install(missing)) return true
  console.log(`Please install ${missing.join(', ')}.`)
  return false
}

/** Finds or installs a Chromium and the fonts, and names it to the tests. Answers whether there is one. */
export async function prepareBrowser() {
  const missing = fonts.filter(lacksPackage)
  if (!(await findChromium())) missing.push('chromium')
  if (missing.length > 0) {
    if (!install(missing)) {
      console.log(`Please install ${missing.join(', ')}.
A Chromium also comes by "npx playwright install chromium", or the variable CHROMIUM names one.`)
    }
  }
  process.env.CHROMIUM = (await findChromium()) ?? ''
  return process.env.CHROMIUM !== ''
}

// Others have its packages, too, but not this one.
const isDebian = () => existsSync('/etc/os-release') && /^ID=debian$/m.test(readFileSync('/etc/os-release', 'utf8'))

/**
 * The same for tests that nobody watches. Most of them take half the time in a Chromium without windows: `CHROMIUM` then
 * names that one, and `WHOLE_CHROMIUM` the other. Whoever has named one in `CHROMIUM` gets it for all.
 */
export async function prepareTestBrowsers({ installs }) {
  const named = process.env.CHROMIUM
  if (!(await prepareBrowser())) return false
  const whole = process.env.CHROMIUM
  if (whole === named) return true
  if (installs && !onPath(windowless) && isDebian()) install([windowless])
  const { chromium } = await import('@playwright/test')
  process.env.WHOLE_CHROMIUM = whole
  // Unless it is told a path, Playwright takes its own one without windows.
  process.env.CHROMIUM = onPath(windowless) ?? (whole === chromium.executablePath() ? '' : whole)
  return true
}
