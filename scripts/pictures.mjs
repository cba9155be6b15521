// npm run pictures -- planner    draws the scenes of tests/pictures/planner.ts, and sheets of them, in pictures/

import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { prepareBrowser } from './browser.mjs'
import { buildPage } from './build.mjs'
import { installPackages } from './install.mjs'
import { runPackage } from './run.mjs'

const sheetWidth = 2400
const layouts = [
  { screen: 390, picturesInRow: 6, scenesOnSheet: 6 },
  { screen: 768, picturesInRow: 4, scenesOnSheet: 4 },
  { screen: 1440, picturesInRow: 2, scenesOnSheet: 2 },
]

async function laySheets(area) {
  const { chromium } = await import('@playwright/test')
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM })
  const page = await browser.newPage({ viewport: { width: sheetWidth, height: 100 } })
  for (const { screen, picturesInRow, scenesOnSheet } of layouts) {
    const scenes = readdirSync(`pictures/${area}/${screen}-light`)
    for (let first = 0; first < scenes.length; first += scenesOnSheet) {
      const pictures = scenes
        .slice(first, first + scenesOnSheet)
        .flatMap(scene => ['light', 'dark'].map(look => `pictures/${area}/${screen}-${look}/${scene}`))
        .filter(existsSync)
        .map(file => `<img src="data:image/png;base64,${readFileSync(file, 'base64')}">`)
      await page.setContent(`
        <style>
          body { display: grid; grid-template-columns: repeat(${picturesInRow}, 1fr); gap: 12px; margin: 12px; background: #888 }
          img { width: 100% }
        </style>
        ${pictures.join('')}`)
      const sheet = `pictures/${area}/sheet-${screen}-${first / scenesOnSheet + 1}.png`
      await page.screenshot({ path: sheet, fullPage: true })
      console.log(sheet)
    }
  }
  await browser.close()
}

const [area] = process.argv.slice(2)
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
  )
  await laySheets(area)
  process.exitCode = succeeded ? 0 : 1
}
