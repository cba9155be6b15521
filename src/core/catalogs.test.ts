/*
 * Holds the translation files of all other languages against the English one, reading the JSON
 * straight from disk. Each catalog is flattened into a map from dotted key to text, so the tests
 * compare plain keys instead of nested groups. The first test compares the keys in both
 * directions, with plural forms worked out for each language. The second compares the texts
 * themselves and gathers its findings in a list, so that one run shows all of a language's faults.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import type { MessageCatalog } from './catalogs'

const folder = new URL('../../public/locales/', import.meta.url)

/**
 * `{ a: { b: 'x' } }` gives `[['a.b', 'x']]`; `path` carries the groups passed so far, each with
 * its dot.
 */
const flat = (node: MessageCatalog, path = ''): [string, string][] =>
  Object.entries(node).flatMap(([name, value]) =>
    typeof value === 'string' ? [[path + name, value]] : flat(value, `${path}${name}.`),
  )
const read = (language: string) =>
  new Map(flat(JSON.parse(readFileSync(new URL(`${language}/translation.json`, folder), 'utf8'))))

const english = read('en')
const others = readdirSync(folder).filter(language => language !== 'en')

/**
 * Both `item_few` and `item_ordinal_few` come down to `item`.
 */
const baseOf = (key: string) => key.replace(/(_ordinal)?_(one|two|few|many|other)$/, '')
const bases = new Set([...english.keys()].map(baseOf))
const isFamily = (key: string) => english.has(`${key}_other`) || english.has(`${key}_ordinal_other`)

/** Languages in which "many" stands only for a count of exactly a million, which speaks English. */
const withoutMany = ['es', 'fr', 'it', 'pt-BR', 'pt-PT']
/**
 * Polish cardinals give one, few, many and other, while French loses its "many" here.
 */
const formsOf = (language: string, type: 'cardinal' | 'ordinal') =>
  new Intl.PluralRules(language, { type })
    .resolvedOptions()
    .pluralCategories.filter(form => type === 'ordinal' || form !== 'many' || !withoutMany.includes(language))

/** What code reads or fills in. */
const tokensOf = (text: string) =>
  (text.match(/\{\{\w+\}\}|\*\*|__|\[\[|\]\]|\?export/g) ?? [])
    // An ending of English words alone.
    .filter(token => token !== '{{plural}}')
    .sort()
    .join(' ')
const edgesOf = (text: string) => `${/^\s*/.exec(text)?.[0]}|${/\s*$/.exec(text)?.[0]}`

const keptEnglish = ['ruza.view.capturedTitle', 'ruza.view.titleRequired']
/** Texts that put their words otherwise than English, and need other values. */
const otherTokens: Record<string, string[]> = {}

/**
 * The Chinese pattern lets a sign pass when a letter, digit or dot follows, as in a file ending or
 * an ellipsis. A language without an entry has no such check.
 */
const unwanted: Record<string, RegExp> = {
  uk: /["“”„]/,
  pl: /["“«»]/,
  'zh-CN': /[\u4e00-\u9fff][.,;:!?](?![\w.])/,
}

it.each(others)('has each text of the planner in %s', language => {
  const texts = read(language)
  // `item_one` and `item_other` both lead to the same full list of forms, which the set below
  // reduces to one of each.
  const wanted = (key: string) => {
    const base = baseOf(key)
    if (english.has(`${base}_ordinal_other`)) return formsOf(language, 'ordinal').map(form => `${base}_ordinal_${form}`)
    if (isFamily(base)) return formsOf(language, 'cardinal').map(form => `${base}_${form}`)
    return [base]
  }
  const keys = new Set([...english.keys()].flatMap(wanted))
  // English says one of them without a number.
  expect([...keys].filter(key => !texts.has(key) && !(key.endsWith('_one') && texts.has(baseOf(key))))).toEqual([])
  // Only bases are compared, so a form that English lacks, such as `_few`, is no surplus.
  expect([...texts.keys()].filter(key => !bases.has(baseOf(key)))).toEqual([])
})

it.each(others)('keeps in %s what code reads, and the signs of the language', language => {
  const faults: string[] = []
  for (const [key, text] of read(language)) {
    // `item_few` has no English twin and is measured against `item_other`.
    const source = english.get(key) ?? english.get(`${baseOf(key)}_other`) ?? english.get(baseOf(key)) ?? ''
    const isFree = otherTokens[language]?.includes(key)
    // A form for one may say it in words.
    const isOne = /_one$/.test(key) || !english.has(key)
    // The count is taken out on both sides, so "one task" may stand for "{{count}} tasks".
    const tokens = isOne ? tokensOf(text.replaceAll('{{count}}', '')) : tokensOf(text)
    const sourceTokens = isOne ? tokensOf(source.replaceAll('{{count}}', '')) : tokensOf(source)
    if (!isFree && tokens !== sourceTokens) faults.push(`${key}: ${sourceTokens} became ${tokens}`)
    // The French colon has a blank before it, too.
    const isJoint = key === 'common.colon'
    if (language !== 'zh-CN' && !isJoint && edgesOf(text) !== edgesOf(source)) faults.push(`${key}: blanks at its ends`)
    if (!text.trim()) faults.push(`${key}: empty`)
    if (unwanted[language]?.test(text)) faults.push(`${key}: a sign that the language doesn't use: ${text}`)
    // Short texts, of up to three words, may well be the same in both languages.
    const isSentence = source.split(' ').length > 3 && /^[A-Za-z]/.test(source)
    if (isSentence && text === source && !keptEnglish.includes(key)) faults.push(`${key}: still English`)
  }
  expect(faults).toEqual([])
})
