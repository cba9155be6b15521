import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { run } from './run.mjs'

const programs = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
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
      console.log(`Please install ${missing.join(', ')}, or name a Chromium in the variable CHROMIUM.`)
    }
  }
  process.env.CHROMIUM = (await findChromium()) ?? ''
  return process.env.CHROMIUM !== ''
}
