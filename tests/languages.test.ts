import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { expect, openWith, phone, test } from './fixture'
import { fullPlan } from './fullPlan'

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
const withAccents = (json: string, isOurs: boolean) =>
  JSON.stringify(
    JSON.parse(json, (key, value) =>
      typeof value === 'string' && (isOurs || written.test(key)) ? accented(value) : value,
    ),
  )
const catalog = withAccents(readFileSync('public/locales/en/translation.json', 'utf8'), true)
const plan = Object.fromEntries(
  Object.entries(fullPlan).map(([key, text]) => [key, /^[[{]/.test(text) ? withAccents(text, false) : text]),
)

/** Names, keys, units, addresses, and what stays English on purpose. */
const known =
  /^(AM|PM|MB|KB|Ctrl|Cmd|Shift|Alt|Enter|Esc|Tab|Space|Del|Delete|ZELVO|hyperZELVO|ZELVOahead|Tolvane|Tol|vane|Duzaruz|hZ|RUZA|Anytime|Someday|TRMNL|Docker|Vercel|Web|docker|compose|pull|up)$/

/** The words on the screen that have no accent, each with the text around it. */
const findPlainWords = (page: Page) =>
  page.evaluate(() => {
    const texts: string[] = []
    const isShown = (element: Element | null) => element?.checkVisibility({ visibilityProperty: true }) === true
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    while (walker.nextNode()) {
      const { parentElement: parent, data } = walker.currentNode as Text
      if (isShown(parent) && !parent?.closest('code, script, style, [id$=settings-language]')) texts.push(data)
    }
    for (const element of document.querySelectorAll('[aria-label], [title], [placeholder]')) {
      if (!isShown(element)) continue
      for (const name of ['aria-label', 'title', 'placeholder']) texts.push(element.getAttribute(name) ?? '')
    }
    return (
      texts
        // Addresses, and the names of stored keys.
        .filter(text => !/^[a-z]+([A-Z-]\w*)+$|:\/\/|@|\w[./]\w/.test(text))
        .flatMap(text =>
          (text.match(/(?<![\p{L}\d#])[A-Za-z]{2,}(?![\p{L}\d])/gu) ?? []).map(word => [word, text.trim()]),
        )
    )
  })

/** Presses every button with a text of ours once, always in what lies on top, and looks at all that this opens. */
async function pressEverything(page: Page, press: 'click' | 'tap', seconds: number) {
  const pressed = new Set<string>()
  const plain = new Map<string, string>()
  const end = Date.now() + seconds * 1000
  for (let escapes = 0; escapes < 4 && Date.now() < end; ) {
    for (const [word = '', text = ''] of await findPlainWords(page)) if (!known.test(word)) plain.set(text, word)
    const layer = page.locator('[role=dialog], [role=menu], body').last()
    const buttons = layer.locator('button:not(:disabled), [role=menuitem], [role=tab]')
    const names = await buttons.evaluateAll(elements =>
      elements.map(element =>
        element.checkVisibility({ visibilityProperty: true })
          ? (element.getAttribute('aria-label') ?? element.textContent ?? '')
          : '',
      ),
    )
    const index = names.findIndex(name => /[áéíóúýÁÉÍÓÚ]/.test(name) && !pressed.has(name))
    if (index < 0) {
      escapes++
      await page.keyboard.press('Escape')
    } else {
      escapes = 0
      pressed.add(names[index] ?? '')
      await buttons
        .nth(index)
        [press]({ timeout: 1000 })
        .catch(() => {})
    }
    await page.clock.runFor(400)
  }
  return { pressed: pressed.size, plain: [...plain.keys()].sort() }
}

for (const [name, options, press] of [
  ['by pointer', { viewport: { width: 1440, height: 900 } }, 'click'],
  ['by touch', phone, 'tap'],
] as const) {
  test.describe(name, () => {
    test.use(options)

    test('no text stays English in another language', async ({ page }) => {
      test.setTimeout(400_000)
      await page.route('**/assets/translation-*.json', route => route.fulfill({ body: catalog }))
      await openWith(page, { ...plan, i18nextLng: 'zh-CN' }, '/?layout=classic')
      await expect(page.getByRole('main')).toBeVisible()
      if (press === 'click') await page.locator('[data-task-id]').first().click({ button: 'right' })
      const { pressed, plain } = await pressEverything(page, press, 120)
      expect(pressed).toBeGreaterThan(30)
      expect(plain).toEqual([])
    })
  })
}
