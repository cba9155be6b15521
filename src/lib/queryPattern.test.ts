/*
 * Checks which texts a typed query finds, by building its pattern and testing it on a sample. The
 * tables cover what plain letters may stand for and where that ends; the last tests cover signs,
 * repeated letters and long input.
 */
import { describe, expect, it } from 'vitest'
import { queryPattern } from './queryPattern'

const finds = (query: string, text: string) => queryPattern(query).test(text)

describe('a typed text', () => {
  it.each([
    ['lucia', 'Cumpleaños de Lucía'],
    ['REUNION', 'La réunion'],
    ['zolty', 'Żółty kubek'],
    ['nguyen', 'Nguyễn'],
    ['nguyen', 'Nguyễn'.normalize('NFD')],
    ['istanbul', 'İstanbul'],
    ['smorrebrod', 'Smørrebrød'],
    ['poesie', 'Poésie'],
    ["l'ecole", 'à l’école'],
    ['lʼecole', "à l'école"],
  ])('"%s" finds "%s"', (query, text) => expect(finds(query, text)).toBe(true))

  it.each([
    ['strasse', 'Große Straße'],
    ['schlosssee', 'SCHLOẞSEE'],
    ['soeur', 'Ma sœur'],
  ])('finds its word at each letter of "%s"', (word, text) => {
    // Results must not vanish while someone types: "stras" finds "Straße" because a single s may
    // stand for ß, and "strass" because the pair may.
    const typed = Array.from(word, (_, index) => word.slice(0, index + 1))
    expect(typed.filter(query => !finds(query, text))).toEqual([])
  })

  it.each([
    ['año', 'mano'],
    ['muell', 'Müll'],
    ['ß', 'ss'],
    ['и', 'й'],
    ['c++', 'ccc'],
  ])('"%s" means more than "%s"', (query, text) => expect(finds(query, text)).toBe(false))

  it('finds itself, whatever it holds', () => {
    const text = 'C++ (a|b) [x] {2} ^$ \\d .*? /-#  👍🏽 会议 बैठक їжак Año Große sœur l’ʼ'
    // Pieces of up to five code points, some starting with a bare mark, are sought in the form
    // they were cut from.
    const pieces = [text, text.normalize('NFD')].flatMap(form => {
      const signs = Array.from(form)
      return signs.flatMap((_, from) => [1, 2, 5].map(length => [signs.slice(from, from + length).join(''), form]))
    })
    expect(pieces.filter(([piece = '', form = '']) => !finds(piece, form))).toEqual([])
  })

  it('may be a held key or a pasted letter', () => {
    // The 44 letters are read as 22 pairs, each with one way to match ß, so the missing x is
    // noticed quickly.
    expect(finds(`${'s'.repeat(44)}x`, 'ß'.repeat(44))).toBe(false)
    // Only the first 500 code points enter the pattern, which keeps it small.
    const letter = `x${'👍'.repeat(50_000)}`
    expect(finds(letter, letter)).toBe(true)
  })
})
