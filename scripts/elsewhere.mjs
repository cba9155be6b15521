// npm run test:elsewhere    walks the planner's main roads in Firefox and in Safari's engine

import { onPath, preparePrograms } from './browser.mjs'
import { buildPage } from './build.mjs'
import { installPackages } from './install.mjs'

const programs = { 'firefox-esr': 'firefox-esr', 'webkit2gtk-driver': 'WebKitWebDriver', xvfb: 'Xvfb' }

async function walk() {
  const { register } = await import('tsx/esm/api')
  register()
  const { walkElsewhere } = await import('../tests/elsewhere/walkElsewhere.ts')
  return walkElsewhere(onPath('firefox-esr'))
}

process.exitCode = installPackages() && buildPage() && preparePrograms(programs) && (await walk()) ? 0 : 1
