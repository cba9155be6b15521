/*
 * Runs short notes through parseNotes and compares the blocks, then the inline pieces, that come
 * back. Matching is partial, so a row names only the fields that it is about.
 */
import { describe, expect, it } from 'vitest'
import { parseNotes } from './notesMarkup'

describe('notes', () => {
  it.each([
    ['# Plan', { type: 'heading', level: 1 }],
    ['####### Plan', { type: 'line' }],
    ['  - [x] Done', { type: 'checkbox', isDone: true }],
    ['- [ ] Open', { type: 'checkbox', isDone: false }],
    ['-[ ] Text', { type: 'line' }],
    ['* Milk', { type: 'bullet' }],
    ['  ', { type: 'gap' }],
    ['```npm test```', { type: 'code', text: 'npm test' }],
    ['```sh\nnpm test```', { type: 'code', text: 'npm test' }],
    ['``` open', { type: 'line' }],
  ])('%j', (text, block) => {
    // The array must match in length, too: a fence alone splits into '', its code and '', and the
    // empty parts may leave no block.
    expect(parseNotes(text)).toMatchObject([block])
  })

  // In `***a***` bold is tried before italic and takes `**`, `*a`, `**`, so one star stays text.
  it.each([
    [
      '***a***',
      [
        ['bold', '*a'],
        ['text', '*'],
      ],
    ],
    [
      'a __b__ *c* `**d**`',
      [
        ['text', 'a '],
        ['underline', 'b'],
        ['text', ' '],
        ['italic', 'c'],
        ['text', ' '],
        ['code', '**d**'],
      ],
    ],
    [
      '(https://example.org/a_(b)) **c**',
      [
        ['text', '('],
        ['address', 'https://example.org/a_(b)'],
        ['text', ') '],
        ['bold', 'c'],
      ],
    ],
    ['[Call](tolvane://task?id=a%2Fb)', [['task', 'Call']]],
    ['[Call](tolvane://task?id=50%)', [['text', '[Call](tolvane://task?id=50%)']]],
  ])('%s', (text, pieces) => {
    expect(parseNotes(text)).toMatchObject([{ pieces: pieces.map(([type, inner]) => ({ type, text: inner })) }])
  })
})
