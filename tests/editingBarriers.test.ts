import { expectAccessible, phone, test } from './fixture'
import { scenes } from './pictures/editing'

/** What is done or not set is pale, and the cards behind a dialog are in its shade. */
const fixedColours = '.opacity-50, body:has([role=dialog]) [data-date-column] [data-task-id]'

const screens = [
  { screen: { viewport: { width: 1440, height: 900 } }, shown: /./ },
  // The rest is the same as on a desk.
  { screen: phone, shown: /^(new|task with notes|repetition|date|daily note|search$|rows)/ },
]

for (const { screen, shown } of screens) {
  test.describe(`at ${screen.viewport.width} px`, () => {
    test.use(screen)
    for (const { name, open } of scenes.filter(scene => shown.test(scene.name))) {
      test(`everybody can use: ${name}`, async ({ page }) => {
        await open(page)
        await expectAccessible(page, fixedColours)
        await page.evaluate(() => document.documentElement.classList.add('dark'))
        await expectAccessible(page, fixedColours)
      })
    }
  })
}
