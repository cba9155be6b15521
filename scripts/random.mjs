// npm run test:random                        the planner is used at random for three minutes
// npm run test:random -- --seed 7            the same again as in the run that named this seed
// npm run test:random -- --minutes 20        for longer

import { parseArgs } from 'node:util'
import { buildAccountPage } from './accountPage.mjs'
import { prepareBrowser } from './browser.mjs'
import { buildPage } from './build.mjs'
import { installPackages } from './install.mjs'
import { runPackage } from './run.mjs'

const { seed, minutes } = parseArgs({
  options: { seed: { type: 'string' }, minutes: { type: 'string', default: '3' } },
}).values
process.env.RANDOM_SEED = seed ?? String(Date.now() % 1_000_000)
process.env.RANDOM_MINUTES = minutes

const walk = () => runPackage('@playwright/test/cli.js', 'test', '--reporter=line')
process.exitCode = installPackages() && buildPage() && buildAccountPage() && (await prepareBrowser()) && walk() ? 0 : 1
