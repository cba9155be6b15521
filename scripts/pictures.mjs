// npm run pictures -- planner    draws the scenes of tests/pictures/planner.ts, and sheets of them, in pictures/
// npm run pictures -- planner -g journal    only the scenes with "journal" in their name

import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { prepareBrowser } from './browser.mjs'
import { buildPage } from './build.mjs'
import { installPackages } from './install.mjs'
import { runPackage } from './run.mjs'

const sheetWidth = 2400

async function laySheets(area) {
  const { chromium } = await import('@playwright/test')
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM })
  const page = await browser.newPage({ viewport: { width: sheetWidth, height: 100 } })
  const screens = readdirSync(`pictures/${area}`).filter(name => name.endsWith('-light'))
  for (const screen of screens.map(name => Number.parseInt(name, 10))) {
    // Two rows, each scene light and dark.
    const picturesInRow = screen < 600 ? 6 : screen < 900 ? 4 : 2
    const scenes = readdirSync(`pictures/${area}/${screen}-light`)
    for (let first = 0; first < scenes.length; first += picturesInRow) {
      const pictures = scenes
        .slice(first, first + picturesInRow)
        .flatMap(scene => ['light', 'dark'].map(look => `pictures/${area}/${screen}-${look}/${scene}`))
        .filter(existsSync)
        .map(file => `<img src="data:image/png;base64,${readFileSync(file, 'base64')}">`)
      await page.setContent(`
        <style>
          body { display: grid; grid-template-columns: repeat(${picturesInRow}, 1fr); gap: 12px; margin: 12px; background: #888 }
          img { width: 100% }
        </style>
        ${pictures.join('')}`)
      const sheet = `pictures/${area}/sheet-${screen}-${first / picturesInRow + 1}.png`
      await page.screenshot({ path: sheet, fullPage: true })
      console.log(sheet)
    }
  }
  await browser.close()
}

const [area, ...testOptions] = process.argv.slice(2)
if (!existsSync(`tests/pictures/${area}.ts`)) {
  const areas = readdirSync('tests/pictures').map(file => file.replace('.ts', ''))
  console.log(`Name what to draw: npm run pictures -- ${areas.join(' | ')}`)
  process.exitCode = 1
} else if (installPackages() && buildPage() && (await prepareBrowser())) {
  rmSync(`pictures/${area}`, { recursive: true, force: true })
  process.env.PICTURE_AREA = area
  const succeeded = runPackage(
    '@playwright/test/cli.js',
    'test',
    '--reporter=dot',
    `--output=pictures/${area}/failures`,
    ...testOptions,
  )
  if (existsSync(`pictures/${area}`)) await laySheets(area)
  process.exitCode = succeeded ? 0 : 1
}
