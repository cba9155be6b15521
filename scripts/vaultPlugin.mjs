// npm run vault:plugin -- ~/Notes    builds the plugin for a notes vault, and puts it there

import { existsSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { installPackages } from './install.mjs'
import { runPackage } from './run.mjs'

function putInto(folder) {
  // The notes app makes it when it opens a folder for the first time.
  const settings = folder && resolve(process.env.INIT_CWD ?? '.', folder, '.obsidian')
  if (!settings || !existsSync(settings)) {
    console.error(folder ? `${folder} is no vault: open it in Obsidian once.` : 'npm run vault:plugin -- ~/Notes')
    return false
  }
  const place = join(settings, 'plugins/tolvane-bridge')
  // Its files are its own: another build at the same time is no trouble.
  const options = ['--config', 'vaultPlugin/vite.config.ts', '--outDir', place, '--logLevel', 'warn', '--bypass-lock']
  if (!runPackage('vite/bin/vite.js', 'build', ...options)) return false
  console.log(
    `The plugin is in ${place}\nSwitch it on in Obsidian, under "Community plugins"; after an update, off and on.`,
  )
  return true
}

process.exitCode = installPackages() && putInto(process.argv[2]) ? 0 : 1
