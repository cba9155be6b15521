/*
 * Measures the chosen rows one after another and turns the results into one printed table and a
 * pass or fail answer. A single server delivers the built page to all rows, while each row gets a
 * fresh browser and yardstick. A part of a row is either a function or a scene for `playScene`;
 * both give lines, which gather in `lines` and are judged together at the end.
 */
import type { AddressInfo } from 'node:net'
import { chromium } from '@playwright/test'
import { startServer } from '../server/server'
import { bundle } from './bundle'
import { storedTexts, tenYears } from './planners'
import { rows } from './rows'
import { playScene } from './scene'
import { type Line, missedLimits, sum, tableText } from './table'
import { openYardstick } from './yardstick'

/**
 * Compared with the sum of `text.length`, so it counts UTF-16 units of the values, without their
 * keys.
 */
const mostCharacters = 4_500_000

const browserArguments = [
  '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE 127.0.0.1',
  // For the two planners and the yardstick. Beside more, the browser keeps one in reserve, for which many a trace waits 5 s.
  '--renderer-process-limit=3',
]

/** Prints the table. Answers whether every limit has held. */
export async function runBench(only?: string): Promise<boolean> {
  // Without a name every row runs. A name has to match exactly, or nothing is chosen and the
  // answer is false.
  const chosen = Object.entries(rows).filter(([name]) => !only || name === only)
  if (chosen.length === 0) {
    console.log(`Name a row: npm run bench -- --only ${Object.keys(rows).join(' | ')}`)
    return false
  }
  const characters = sum(Object.values(storedTexts(tenYears())).map(text => text.length))
  if (characters > mostCharacters) throw new Error(`Ten years are too much for the store: ${characters} characters`)

  const server = await startServer('dist', 0)
  const lines: Line[] = []
  const brokenRows: string[] = []
  let version = ''
  try {
    const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
    const probe = await bundle('probe')
    for (const [name, parts] of chosen) {
      const start = performance.now()
      // Each row in a browser of its own, so that it finds the same as when it runs alone.
      const browser = await chromium.launch({ executablePath: process.env.CHROMIUM, args: browserArguments })
      version = browser.version()
      const yardstick = await openYardstick(browser)
      const bench = { browser, origin, probe, yardstick }
      try {
        for (const part of parts) {
          const measured = await (typeof part === 'function' ? part(bench) : playScene(bench, part))
          // Reading also empties the yardstick, so it happens once after each part and covers that
          // part alone. A slowed median of 72 ms against the expected 36 gives 2, and a limit of
          // 40 ms then lets pass what stays below 80.
          const machine = yardstick.read()
          lines.push(...measured.map(line => ({ ...line, machine })))
        }
      } catch (error) {
        // Lines from the row's earlier parts stay in the table, and the next row still runs.
        brokenRows.push(name)
        console.error(error)
      } finally {
        await browser.close()
      }
      console.log(`${name}: measured in ${((performance.now() - start) / 1000).toFixed(0)} s`)
    }
  } finally {
    server.close()
  }
  // Counts limits, not lines: a line that misses two adds two.
  const missed = missedLimits(lines).length
  console.log(`\nChromium ${version}; ten years are ${characters} characters; ×4 is slowed four times.`)
  console.log(
    'Under "machine": how many times as long as expected a fixed piece of work took. Limits in ms grow with it.',
  )
  console.log('Where a line names a library, that stands under "new" and this planner under "ten years".')
  console.log('Where it names overdue tasks, a new planner with these stands under "ten years".')
  console.log('Where it names sibling apps, both have ten years: told nobody, and told to them.')
  console.log('Where it names Dos, both have ten years: with 50 Dos, and with 20,000.')
  console.log(`\n${tableText(lines)}\n\n${missed ? `${missed} limits missed` : 'All limits held'}`)
  if (brokenRows.length > 0) console.log(`Broken off, and measured in part at most: ${brokenRows.join(', ')}`)
  // A broken row may have left only lines that hold, or none, so it has to fail the run by itself.
  return missed === 0 && brokenRows.length === 0
}
