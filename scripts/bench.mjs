// npm run bench                   a new planner beside one of ten years, as one table
// npm run bench -- --only drag    one row of it

import { parseArgs } from 'node:util'
import { prepareBrowser } from './browser.mjs'
import { buildPage } from './build.mjs'
import { installPackages } from './install.mjs'

async function measure(only) {
  const { register } = await import('tsx/esm/api')
  register()
  const { runBench } = await import('../bench/runBench.ts')
  return runBench(only)
}

const { only } = parseArgs({ options: { only: { type: 'string' } } }).values
process.exitCode = installPackages() && buildPage() && (await prepareBrowser()) && (await measure(only)) ? 0 : 1
