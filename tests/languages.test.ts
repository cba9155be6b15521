/*
 * Runs the whole app in a made-up language and reports two faults: words that came from no catalog
 * and texts cut off by their box. The English catalog and the stored plan are accented before the
 * page opens, so in what is shown a plain Latin word betrays itself. pressEverything then explores
 * the page, calling both finders before each press and collecting what they return. The later
 * tests check weekday names under the same catalog, and how a real one is fetched, kept, shared
 * between windows and replaced by English when it fails.
 */
import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { expect, guest, longDone, openWith, phone, test } from './fixture'
import { fullPlan } from './fullPlan'
import { press } from './gestures'
import { yearOfGoals } from './yearOfGoals'

// An invented language: the English texts, longer and with an accent in each word. Its dates are Chinese. So a word
// without an accent that stands anywhere on the screen comes from no catalog.

const accents: Record<string, string> = {
  a: 'áa',
  e: 'ée',
  i: 'íi',
  o: 'óo',
  u: 'úu',
  A: 'Á',
  E: 'É',
  I: 'Í',
  O: 'Ó',
  U: 'Ú',
}
/**
 * Placeholders such as {{count}} match first and stay whole, since i18next must still find them. A
 * word with vowels gets an accent on each: "Settings" becomes "Séettíings", longer by two letters.
 * A word without any, such as "by", gets a ý at its end, so that no word leaves here plain.
 */
const accented = (text: string) =>
  text.replace(/\{\{\w+\}\}|[A-Za-z]+/g, word =>
    word.startsWith('{')
      ? word
      : /[aeiou]/i.test(word)
        ? word.replace(/[aeiou]/gi, vowel => accents[vowel] ?? '')
        : `${word}ý`,
  )
/** What users write is no text of ours. */
const written = /^(title|name|notes|label|location|calendarName|description|text)$/
/**
 * The reviver sees each value with its key. For our own texts every string is changed; for stored
 * data only those under the keys in written, so ids, dates and types keep working. A string
 * directly in an array has its index as key and therefore stays as it is.
 */
const withAccents = (json: string, isOurs: boolean) =>
  JSON.stringify(
    JSON.parse(json, (key, value) =>
      typeof value === 'string' && (isOurs || written.test(key)) ? accented(value) : value,
    ),
  )
const catalog = withAccents(readFileSync('public/locales/en/translation.json', 'utf8'), true)
/**
 * Stored values are strings, and only those that begin like a JSON list or object can be parsed.
 * The rest, plain flags or words, pass through untouched.
 */
const plan = Object.fromEntries(
  Object.entries(fullPlan).map(([key, text]) => [key, /^[[{]/.test(text) ? withAccents(text, false) : text]),
)

/** Names, keys, units, addresses, and what stays English on purpose. */
const known =
  /^(AM|PM|MB|KB|Ctrl|Cmd|Shift|Alt|Enter|Esc|Tab|Space|Del|Delete|ZELVO|hyperZELVO|ZELVOahead|Tolvane|Tol|vane|Duzaruz|hZ|RUZA|Anytime|Someday|TRMNL|Docker|Vercel|Web|docker|compose|pull|up)$/

/** The words on the screen that have no accent, each with the text around it. */
const findPlainWords = (page: Page) =>
  page.evaluate(() => {
    // This function runs inside the browser, where known and the other constants of the test are
    // out of reach. So it returns every plain word, and pressEverything sorts out the permitted
    // ones.
    const texts: string[] = []
    // A missing element gives undefined, which the comparison turns into false.
    const isShown = (element: Element | null) => element?.checkVisibility({ visibilityProperty: true }) === true
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    while (walker.nextNode()) {
      const { parentElement: parent, data } = walker.currentNode as Text
      // Code is not translated, and the language list names languages in their own words, so
      // neither counts.
      if (isShown(parent) && !parent?.closest('code, script, style, [id$=settings-language]')) texts.push(data)
    }
    for (const element of document.querySelectorAll('[aria-label], [title], [placeholder]')) {
      if (!isShown(element)) continue
      // An attribute that is missing adds an empty text, in which no word is found.
      for (const name of ['aria-label', 'title', 'placeholder']) texts.push(element.getAttribute(name) ?? '')
    }
    // The filter drops a whole text, not a word: "dar-adarave-tasks" goes as a key, and anything
    // with a dot or slash between two characters as an address. In the rest, a word counts from
    // two letters on and only if no letter or digit touches it. In "Séettíings" the run "ett"
    // follows an é and is passed over; the # keeps tags out in the same way.
    return (
      texts
        // Addresses, and the names of stored keys.
        .filter(text => !/^[a-z]+([A-Z-]\w*)+$|:\/\/|@|\w[./]\w/.test(text))
        .flatMap(text =>
          (text.match(/(?<![\p{L}\d#])[A-Za-z]{2,}(?![\p{L}\d])/gu) ?? []).map(word => [word, text.trim()]),
        )
    )
  })

/** The texts that stick out of their button, of what hides the rest of them, or of the window. An ellipsis is meant. */
const findCutTexts = (page: Page) =>
  page.evaluate(() => {
    const texts: string[] = []
    // One range serves all texts, because an element's own box says nothing about how far its text
    // reaches.
    const range = document.createRange()
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    while (walker.nextNode()) {
      const text = walker.currentNode as Text
      range.selectNodeContents(text)
      const { left, right, width } = range.getBoundingClientRect()
      // Text that is not laid out, such as the blanks between elements, has no width. Transparent
      // text is skipped too, which findPlainWords does not do.
      if (!width || !text.parentElement?.checkVisibility({ visibilityProperty: true, opacityProperty: true })) continue
      // Climbs from the text through all boxes around it, as the one that cuts may be far above.
      // The order inside matters: the reasons to stop are checked before the bounds, so a
      // scrolling box ends the search without being measured itself.
      for (let box: Element | null = text.parentElement; box; box = box.parentElement) {
        const { clipPath, overflowX, textOverflow, position } = getComputedStyle(box)
        const bounds = box.getBoundingClientRect()
        // For screen readers alone, or to be scrolled to.
        if (clipPath !== 'none' || /auto|scroll/.test(overflowX) || textOverflow === 'ellipsis') break
        const isBound = box === document.body || box.matches('button') || /hidden|clip/.test(overflowX)
        // One pixel of overhang is allowed on either side. With a button from 100 to 200, a text
        // that ends at 201 passes and one that ends at 201.5 is reported.
        if (isBound && (left < bounds.left - 1 || right > bounds.right + 1)) {
          texts.push(`${text.data.trim()} in ${box.outerHTML.slice(0, 200)}`)
        }
        // A fixed box is placed against the window, so the overflow of the elements around it does
        // not normally cut it.
        if (position === 'fixed') break
      }
    }
    return texts
  })

/** Presses every button with a text of ours once, always in what lies on top, and looks at all that this opens. */
async function pressEverything(page: Page, press: 'click' | 'tap', seconds: number) {
  // Names are remembered for the whole run, so of a hundred cards with the same button only one is
  // pressed.
  const pressed = new Set<string>()
  const plain = new Map<string, string>()
  const cut = new Set<string>()
  // This is the real time of the test process; the page's own clock is moved separately below.
  const end = Date.now() + seconds * 1000
  // Ends at the time limit, or after four Escapes in a row that uncovered nothing new to press.
  // Any press sets the count back.
  for (let escapes = 0; escapes < 4 && Date.now() < end; ) {
    // The text is the key, so a text with several plain words shows up once, with the last of
    // them.
    for (const [word = '', text = ''] of await findPlainWords(page)) if (!known.test(word)) plain.set(text, word)
    for (const text of await findCutTexts(page)) cut.add(text)
    // Locators match in document order and body contains all the others, so it is the last match
    // only when no dialog or menu is there. Buttons behind an open dialog are thus left alone.
    const layer = page.locator('[role=dialog], [role=menu], body').last()
    const buttons = layer.locator('button:not(:disabled), [role=menuitem], [role=tab]')
    // Hidden buttons give an empty name instead of being left out, because the index found here
    // must fit nth() on the same locator.
    const names = await buttons.evaluateAll(elements =>
      elements.map(element =>
        element.checkVisibility({ visibilityProperty: true })
          ? (element.getAttribute('aria-label') ?? element.textContent ?? '')
          : '',
      ),
    )
    // Without an accent a name comes from what was left plain, so only buttons with a text from
    // the catalog or the accented plan are pressed.
    const index = names.findIndex(name => /[áéíóúýÁÉÍÓÚ]/.test(name) && !pressed.has(name))
    if (index < 0) {
      escapes++
      await page.keyboard.press('Escape')
    } else {
      escapes = 0
      // Noted before the press, not after it: a button that is covered or vanishes fails within a
      // second, and would otherwise be chosen again in every round.
      pressed.add(names[index] ?? '')
      await buttons
        .nth(index)
        [press]({ timeout: 1000 })
        .catch(() => {})
    }
    // Fires the page's timers that fall due within 400 ms, so that what the press set off can
    // appear before the next look.
    await page.clock.runFor(400)
  }
  return { pressed: pressed.size, plain: [...plain.keys()].sort(), cut: [...cut].sort() }
}

// In this loop press is the name of the Locator method to call, and hides the imported press that
// later tests use.
for (const [name, options, press] of [
  ['by pointer', { viewport: { width: 1440, height: 900 } }, 'click'],
  ['by touch', phone, 'tap'],
] as const) {
  test.describe(name, () => {
    test.use(options)

    test('no text stays English or is cut in another language', async ({ page }) => {
      // Leaves room beyond the 120 seconds of pressing, as a round that has begun is still
      // finished.
      test.setTimeout(400_000)
      // Has to stand before the page opens, or the real catalog could arrive first.
      await page.route('**/assets/translation-*.json', route => route.fulfill({ body: catalog }))
      await openWith(page, { ...plan, i18nextLng: 'zh-CN' }, '/?layout=classic')
      await expect(page.getByRole('main')).toBeVisible()
      // pressEverything never presses the right button, so what that opens is brought up here as
      // its starting point.
      if (press === 'click') await page.locator('[data-task-id]').first().click({ button: 'right' })
      const { pressed, plain, cut } = await pressEverything(page, press, 120)
      // Guards the two checks below, which an app that opened nothing would pass as well.
      expect(pressed).toBeGreaterThan(30)
      expect(plain).toEqual([])
      expect(cut).toEqual([])
    })
  })
}

test.describe('weekdays', () => {
  test.use({ viewport: { width: 1440, height: 900 } })

  test("are the language's own in the focus log and in a project's sessions", async ({ page }) => {
    await page.route('**/assets/translation-*.json', route => route.fulfill({ body: catalog }))
    // This plan is not accented, so its titles, such as "Finish the novel", are found below in
    // plain English.
    await openWith(page, { ...yearOfGoals, i18nextLng: 'zh-CN' }, '/?layout=classic&view=day')
    await page.locator('[data-day-focus]').first().click()
    // Here the week runs from Thursday to Wednesday; the buttons at the end of the test start with
    // Monday and put 周 before each day.
    await expect(page.getByRole('dialog').getByRole('listitem')).toHaveText(['四', '五', '六', '日', '一', '二', '三'])
    await page.keyboard.press('Escape')

    // Gives "Góoáals & Próojéects". It is matched only at the start, as the button's name may go
    // on after it.
    const goals = accented('Goals & Projects')
    await page.getByRole('button', { name: new RegExp(`^${goals}`) }).click()
    await page
      .getByRole('button', { name: /Finish the novel/ })
      .first()
      .click()
    await page.locator('[data-project-id=chapters]').getByRole('button', { name: 'Duzaruz' }).click()
    await page.locator('[aria-pressed]', { hasText: 'hyperZELVO' }).click()
    await page.getByRole('switch', { name: 'hyperZELVO' }).click()
    await expect(page.getByRole('group', { name: accented('Days') }).getByRole('button')).toHaveText(
      ['一', '二', '三', '四', '五', '六', '日'].map(day => `周${day}`),
    )
  })
})

test.describe('the texts of a language', () => {
  test.use({ stored: { ...guest, ...longDone } })

  const catalogFiles = '**/assets/translation-*.json'
  // Looks for English labels, so it works only while the page is still in English.
  const choose = async (page: Page, language: string) => {
    await press(page, 'Settings')
    await page.getByLabel('Language', { exact: true }).selectOption(language)
  }
  // Reads all caches of the origin and cuts each address down to its language: one that ends in
  // /language/de?1 becomes "de".
  const keptTexts = (page: Page) =>
    page.evaluate(async () => {
      const kept = await Promise.all((await caches.keys()).map(async name => (await caches.open(name)).keys()))
      return kept.flat().map(({ url }) => url.replace(/.*\/language\/|\?.*/g, ''))
    })

  test('come alone when they are chosen, and reach every window with what is typed there', async ({
    context,
    page,
  }) => {
    const asked = new Set<string>()
    // Listens on the context, so requests from all three windows count. The set holds addresses,
    // so a file that two windows ask for is there once.
    context.on('request', request => request.url().includes('/translation-') && asked.add(request.url()))
    await page.goto('/?layout=classic')
    await expect(page.getByRole('main')).toBeVisible()
    const other = await context.newPage()
    await other.goto('/?layout=classic')
    await press(other, 'New scheduled task')
    // Typed but not saved: the text exists only in this window's form and would be lost if the new
    // language reloaded the page.
    await other.getByRole('combobox', { name: 'Title' }).fill('Bake bread')
    const tray = await context.newPage()
    await tray.goto('/?tray')
    await expect(tray.getByRole('button', { name: 'Search' })).toBeVisible()
    // Before a choice, no window has asked for a catalog and none is kept.
    expect([...asked, ...(await keptTexts(page))]).toEqual([])

    await choose(page, 'de')
    await expect(page.getByRole('dialog', { name: 'Einstellungen' })).toBeVisible()
    await expect(other.getByRole('dialog', { name: 'Neue geplante Aufgabe' })).toBeVisible()
    await expect(other.getByRole('combobox', { name: 'Titel' })).toHaveValue('Bake bread')
    await expect(tray.getByRole('button', { name: 'Suchen' })).toBeVisible()
    await expect.poll(() => keptTexts(page)).toEqual(['de'])
    expect(asked.size).toBe(1)
  })

  test('that are damaged or out of reach leave the page in English, and are fetched later', async ({ page }) => {
    // A reply that succeeds but breaks off in the middle of its JSON, so the fault shows only when
    // it is parsed.
    await page.route(catalogFiles, route => route.fulfill({ body: '{"common": {"settings": "Einst' }))
    await page.goto('/?layout=classic')
    await choose(page, 'de')
    await expect(page.getByRole('alert')).toHaveText(/could not be loaded/)
    // Sets the choice by hand, so the reload starts with German whatever the failed attempt left
    // behind. This time the request itself fails.
    await page.evaluate(() => localStorage.setItem('i18nextLng', 'de'))
    await page.unroute(catalogFiles)
    await page.route(catalogFiles, route => route.abort())
    await page.reload()
    // Finding the button by its English name already shows that the page fell back to English.
    await press(page, 'Settings')
    await expect(page.getByRole('alert')).toHaveText(/could not be loaded/)
    await page.unroute(catalogFiles)
    // The event alone has to start a new attempt; the page is not loaded again.
    await page.evaluate(() => dispatchEvent(new Event('online')))
    await expect(page.getByRole('dialog', { name: 'Einstellungen' })).toBeVisible()
    await expect(page.getByRole('alert')).toHaveCount(0)
  })
})
