// npm run pictures -- calm               draws the scenes of tests/pictures/calm.ts, and sheets of them, in pictures/
// npm run pictures -- calm -g journal    only the scenes with "journal" in their name
// npm run pictures -- calm zoomed    the same at 400 %; also: forced-colours, deuteranope

import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { prepareBrowser } from './browser.mjs'
import { buildPage } from './build.mjs'
import { installPackages } from './install.mjs'
import { runPackage } from './run.mjs'

/**
 * In pixels. With six pictures in a row, margins and gaps leave each (2400 - 24 - 60) / 6 = 386.
 */
const sheetWidth = 2400
const otherEyes = ['forced-colours', 'zoomed', 'deuteranope']

/**
 * Expects folders such as `390-light` and `390-dark`, with the same file names in both. The number
 * is the screen's width and decides how many pictures fit in a row.
 */
async function laySheets(folder) {
  const { chromium } = await import('@playwright/test')
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM })
  const page = await browser.newPage({ viewport: { width: sheetWidth, height: 100 } })
  const screens = readdirSync(folder).filter(name => name.endsWith('-light'))
  for (const screen of screens.map(name => Number.parseInt(name, 10))) {
    // Two rows, each scene light and dark.
    const picturesInRow = screen < 600 ? 6 : screen < 900 ? 4 : 2
    const scenes = readdirSync(`${folder}/${screen}-light`)
    // A sheet takes as many scenes as a row has pictures, which makes two rows: six scenes give
    // twelve pictures, three pairs in each row.
    for (let first = 0; first < scenes.length; first += picturesInRow) {
      const pictures = scenes
        .slice(first, first + picturesInRow)
        .flatMap(scene => ['light', 'dark'].map(look => `${folder}/${screen}-${look}/${scene}`))
        .filter(existsSync)
        .map(file => `<img src="data:image/png;base64,${readFileSync(file, 'base64')}">`)
      // The pictures are embedded, as a page set this way can't load files from the disk.
      await page.setContent(`
        <style>
          body { display: grid; grid-template-columns: repeat(${picturesInRow}, 1fr); gap: 12px; margin: 12px; background: #888 }
          img { width: 100% }
        </style>
        ${pictures.join('')}`)
      // Counts from 1: with six in a row, the scenes from index 6 on go to sheet 2.
      const sheet = `${folder}/sheet-${screen}-${first / picturesInRow + 1}.png`
      await page.screenshot({ path: sheet, fullPage: true })
      console.log(sheet)
    }
  }
  await browser.close()
}

const [area, ...testOptions] = process.argv.slice(2)
/**
 * Taken out of the options, so that the rest can go to Playwright as it is: `calm zoomed -g
 * journal` draws into `pictures/calm-zoomed` and passes on `-g journal`.
 */
const eyes = otherEyes.includes(testOptions[0]) ? testOptions.shift() : ''
const folder = eyes ? `pictures/${area}-${eyes}` : `pictures/${area}`
if (!existsSync(`tests/pictures/${area}.ts`)) {
  const areas = readdirSync('tests/pictures').map(file => file.replace('.ts', ''))
  console.log(`Name what to draw: npm run pictures -- ${areas.join(' | ')}`)
  process.exitCode = 1
} else if (installPackages() && buildPage() && (await prepareBrowser())) {
  // Otherwise scenes that are no longer drawn would turn up in the new sheets.
  rmSync(folder, { recursive: true, force: true })
  // The test run is a process of its own and learns of these by its environment.
  Object.assign(process.env, { PICTURE_AREA: area, PICTURE_EYES: eyes, PICTURE_FOLDER: folder })
  const succeeded = runPackage(
    '@playwright/test/cli.js',
    'test',
    '--reporter=dot',
    `--output=${folder}/failures`,
    ...testOptions,
  )
  // Sheets are laid after failures, too, from whatever was drawn; the exit code still tells of the
  // failure.
  if (existsSync(folder)) await laySheets(folder)
  process.exitCode = succeeded ? 0 : 1
}
