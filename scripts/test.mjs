// npm test                           everything
// npm run test:unit -- tasks         the unit tests with "tasks" in their path
// npm run test:browser -- calm       the browser tests with "calm" in their path

import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { buildAccountPage } from './accountPage.mjs'
import { prepareBrowser, prepareTestBrowsers } from './browser.mjs'
import { buildPage } from './build.mjs'
import { installPackages } from './install.mjs'
import { runPackage } from './run.mjs'

/**
 * From the arguments "unit tasks" share becomes "unit" and paths ["tasks"]. Without arguments
 * share is undefined, which stands for everything.
 */
const [share, ...paths] = process.argv.slice(2)

mkdirSync('test-results', { recursive: true })
/**
 * Each run gets a folder with a name of its own, so two at once do not overwrite each other's
 * reports. Its parent must exist first.
 */
const results = mkdtempSync('test-results/run-')
const total = { passed: 0, failed: 0 }

/** Runs one step under its heading. A step that fails without a failed test counts as one. */
async function check(heading, run, countTests = () => [0, 0]) {
  console.log(`\n── ${heading}`)
  const start = performance.now()
  const succeeded = await run()
  const [passed, failed] = countTests()
  total.passed += passed
  // A runner that crashes before it writes a report counts 0 failed tests, which becomes 1 here; 3
  // failed tests stay 3.
  total.failed += succeeded ? failed : Math.max(failed, 1)
  console.log(
    `── ${heading}: ${succeeded ? 'done' : 'failed'} after ${((performance.now() - start) / 1000).toFixed(1)} s`,
  )
  return succeeded
}

/**
 * Without a file the counts taken from this fall back to 0.
 */
const report = file => (existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {})

function runUnitTests() {
  const file = `${results}/unit.json`
  return check(
    'Unit tests',
    () => runPackage('vitest/vitest.mjs', 'run', '--reporter=dot', '--reporter=json', `--outputFile=${file}`, ...paths),
    () => {
      const { numPassedTests = 0, numFailedTests = 0 } = report(file)
      return [numPassedTests, numFailedTests]
    },
  )
}

function runBrowserTests() {
  const file = `${results}/browser.json`
  // Playwright takes the place of its JSON report from the environment, which the child process
  // inherits.
  process.env.PLAYWRIGHT_JSON_OUTPUT_FILE = file
  return check(
    'Browser tests',
    () => runPackage('@playwright/test/cli.js', 'test', '--reporter=dot,json', `--output=${results}/browser`, ...paths),
    () => {
      const { expected = 0, flaky = 0, unexpected = 0 } = report(file).stats ?? {}
      // A flaky test failed at first and passed when repeated, so it counts as passed.
      return [expected + flaky, unexpected]
    },
  )
}

const isWatched = process.env.PWDEBUG || paths.some(option => /^--(headed|debug|ui)/.test(option))
const prepare = () => (isWatched ? prepareBrowser() : prepareTestBrowsers({ installs: !share }))
const buildPages = () => buildPage() && buildAccountPage()

async function runShare() {
  // The failed step is already in the total, so returning early still ends with exit code 1.
  if (!(await check('Packages', installPackages))) return
  if (!share) {
    const checkTypes = folder => runPackage('typescript/bin/tsc', '--noEmit', '--project', folder)
    await check('Types', () => checkTypes('.') && checkTypes('vaultPlugin'))
    await check('Lint', () => runPackage('@biomejs/biome/bin/biome', 'check', '--error-on-warnings'))
  }
  // A failure here does not stop the browser tests: one run shows the failures of both.
  if (share !== 'browser') await runUnitTests()
  if (share === 'unit') return
  if ((await check('Build', buildPages)) && (await check('Browser', prepare))) await runBrowserTests()
}

await runShare()
// After a failure the folder stays, so that the reports can be read.
if (total.failed === 0) rmSync(results, { recursive: true })
console.log(`\n${total.passed} passed, ${total.failed} failed`)
process.exitCode = total.failed === 0 ? 0 : 1
