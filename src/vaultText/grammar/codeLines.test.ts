/*
 * Runs codeLines on short texts and compares the lines it does not report as code, then times it
 * on a long text.
 */
import { expect, it } from 'vitest'
import { codeLines } from './codeLines'

// The last column holds the lines that are not code, joined by "|": in "b||d" the gap is the empty
// line between two blocks.
it.each([
  ['between fences', 'a\n```js\nb\n\n# c\n```\nd', 'a|d'],
  ['of tildes, which backticks don’t close', '~~~\n```\na\n~~~~ \nb', 'b'],
  ['up to a fence as long', '````\n```\na\n```\n````\nb', 'b'],
  ['not behind a word in backticks', '```a``` b\nc\n```\nd\n```', '```a``` b|c'],
  ['a fence alone where nothing closes it', '- a\n```\n- b\n```js', '- a|- b'],
  ['in a list item', '- a\n  ```\n  b\n  ```\n- c\n\t- ```\n\t  d\n\t  ```\n- e', '- a|- c|- e'],
  ['in a list item, however far left it was pasted', '- a\n\t```\nb\n\t```\n- c', '- a|- c'],
  ['not from a list item to the next block', '- a\n  ```\n- b\n```\nc\n```\n- d', '- a|- b|- d'],
  ['not up to the next block with a language', '```\n- a\n```js\nb\n```\n- c', '- a|- c'],
  ['between indented fences', ' ```\na\n```\nb\n\n\t```\n\tc\n\t```\nd', 'b||d'],
])('code stands %s', (_, text, others) => {
  const lines = text.split('\n')
  const code = codeLines(lines)
  expect(lines.filter((_, index) => !code.has(index)).join('|')).toBe(others)
})

// Each fence names a language and so ends the search of the one before it, which leaves every line
// as code by itself. The time limit would catch a search to the end from each.
it('looks through a text full of open fences in one go', () => {
  const start = performance.now()
  expect(codeLines(Array(50_000).fill('```js')).size).toBe(50_000)
  expect(performance.now() - start).toBeLessThan(2000)
})
