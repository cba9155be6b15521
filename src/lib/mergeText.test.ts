/*
 * Tries the three-way merge of texts on fixed examples and on random edits. The examples pin the
 * exact outcome of one situation each. The two property tests check what holds for whatever edits
 * fast-check makes: joining the result again with either side changes nothing, and what was typed
 * is neither lost nor doubled. The first works on plain lines, the second on checkboxes, whose
 * titles tell them apart while tick, time, reference and project vary.
 */
import fc from 'fast-check'
import { expect, it } from 'vitest'
import { mergeText } from './mergeText'

const list = 'milk\nbread\neggs'

// Each row: title, base, mine, theirs, merged. From `call`, the forms `call Ana` (mine) and `call
// Ben` (theirs) are in conflict, so theirs comes first and mine follows below an empty line. A
// merged text is joined with `\n` whatever the line ends were, but where only one side has
// changed, its text is returned untouched: the last row keeps its `\r\n`.
it.each([
  [
    'keeps changes to different lines',
    list,
    'milk 2 l\nbread\neggs',
    'milk\nbread\neggs\nsalt',
    'milk 2 l\nbread\neggs\nsalt',
  ],
  ['puts theirs before mine in the same line', 'call', 'call Ana', 'call Ben', 'call Ben\n\ncall Ana'],
  ['keeps two texts that began at once', '', 'mine', 'theirs', 'theirs\n\nmine'],
  ['takes the same change once', list, 'milk\neggs', 'milk\neggs', 'milk\neggs'],
  [
    'keeps lines that the other side deleted and this one changed',
    list,
    'milk\nrye bread\neggs',
    'milk\neggs',
    'milk\nrye bread\neggs',
  ],
  ['keeps a text that the other side emptied', 'a', 'a\nb', '', 'a\nb'],
  ['keeps a text that was emptied here, whole', list, '', 'milk\nsalt\nbread', 'milk\nsalt\nbread'],
  ['brings back no line beside one that both have struck off', list, 'eggs', 'bread\neggs', 'eggs'],
  ['brings back none that only theirs has struck off', list, 'bread\neggs', 'eggs', 'eggs'],
  ['leaves one of two equal lines that both have kept', `${list}\nmilk`, 'milk', 'eggs\nmilk', 'milk'],
  ['keeps a line that theirs has typed once more', list, 'eggs', 'bread\nbread\neggs', 'bread\nbread\neggs'],
  [
    'has a checkbox once that one side has ticked and the other read before',
    '',
    '- [x] milk ✅ 2026-03-10 ^tl-1',
    '- [ ] 9:00 milk\nbread',
    'bread\n\n- [x] milk ✅ 2026-03-10 ^tl-1',
  ],
  [
    'has a checkbox once that one side has ticked and the other moved, where dates are fields',
    '- [ ] milk ^tl-1',
    '- [ ] 9:00 milk ^tl-1',
    '- [x] milk [completed:: 2026-03-10T09:00:00+01:00] ^tl-1',
    '- [x] milk [completed:: 2026-03-10T09:00:00+01:00] ^tl-1',
  ],
  [
    'has a checkbox once that two plugins have marked as done',
    '- [ ] 9:00 milk',
    '- [ ] milk',
    '- [x] 9:00 milk [completed:: 2026-03-10] ✅ 2026-03-10 ^tl-1',
    '- [x] 9:00 milk [completed:: 2026-03-10] ✅ 2026-03-10 ^tl-1',
  ],
  [
    'keeps the same line under two headings',
    '# Morning\n# Evening',
    '# Morning\n- egg\n- toast\n# Evening',
    '# Morning\n# Evening\n- egg\n- rice',
    '# Morning\n- egg\n- toast\n# Evening\n- egg\n- rice',
  ],
  [
    'takes a reference that one side has got for no change of the line',
    '- [ ] call\n- [ ] milk\n- [ ] eggs',
    '- [ ] ring\n- [ ] eggs',
    '- [ ] call ^tl-1\n- [ ] milk ^tl-2\n- [ ] eggs ^tl-3',
    '- [ ] ring\n- [ ] eggs ^tl-3',
  ],
  [
    'keeps each line in its place when both have changed neighbours',
    '- [ ] call\n- [ ] milk\nIt rains',
    '- [x] call\n- [ ] milk\nIt rains cats',
    'Monday\n- [ ] call\n- [x] milk\nIt rains\nstill',
    'Monday\n- [x] call\n- [x] milk\nIt rains cats\nstill',
  ],
  [
    'keeps no old form of a line beside the two that were changed',
    'call\nrain',
    'call Ana\nrain and wind',
    'call Ben\nrain',
    'call Ben\n\ncall Ana\nrain and wind',
  ],
  [
    'brings back no line that theirs had taken out, beside one that went here',
    'fog\nrain\nday\nwind',
    'rain\nday\n',
    'day\nwind\n',
    'day\n',
  ],
  [
    'has a new line once that stands on both sides beside a changed one',
    'rain\nday\nwind',
    'new\nrain\nday\ncalm',
    'new\nsun\nday\nwind',
    'new\nsun\nday\ncalm',
  ],
  [
    'keeps no old form of a line that stands beside blank ones',
    'It rained',
    'It rained all day',
    'Monday\n\nIt rained',
    'Monday\n\nIt rained all day',
  ],
  ['sees no change in other line ends', 'a\r\nb', 'a\nb\nc', 'x\r\na\r\nb', 'x\na\nb\nc'],
  ['leaves what only one side changed as it is', 'a\r\nb', 'a\r\nb', 'a\r\nb\r\n', 'a\r\nb\r\n'],
])('%s', (_, base, mine, theirs, merged) => {
  // Without the fourth argument only checkboxes are thinned out when they stand too often, so `-
  // egg` may stay under both headings.
  expect(mergeText(base, mine, theirs)).toBe(merged)
})

it('joins the same edits once, by however many roads they come', () => {
  // The base has no line twice, so equal lines can't blur which one was edited.
  const lines = fc.uniqueArray(fc.integer({ min: 0, max: 9 }), { maxLength: 8 })
  const edits = fc.array(fc.tuple(fc.nat(8), fc.constantFrom('add', 'delete', 'change', 'part')), { maxLength: 5 })
  const edited = (base: number[], who: string, changes: [number, string][]) =>
    changes
      .reduce<(string | number)[]>((text, [at, kind], index) => {
        // The index of the edit makes each typed line unique, such as `mine0`; `part` puts in an
        // empty line.
        const added = kind === 'delete' ? [] : [kind === 'part' ? '' : `${who}${index}`]
        // `toSpliced` clamps a place behind the end: there a change adds a line, and a deletion
        // does nothing.
        return text.toSpliced(at, kind === 'delete' || (kind === 'change' && at < text.length) ? 1 : 0, ...added)
      }, base)
      .join('\n')
  fc.assert(
    fc.property(lines, edits, edits, (start, one, other) => {
      const [base, mine, theirs] = [start.join('\n'), edited(start, 'mine', one), edited(start, 'theirs', other)]
      const joined = mergeText(base, mine, theirs)
      // The joined text may meet either side again, and must come out of that as it went in.
      expect([mergeText(base, mine, joined), mergeText(base, theirs, joined)]).toEqual([joined, joined])
      // Base lines are digits, so a first m or t marks what was typed. Sorting leaves the order
      // free but still counts each line.
      const typed = `${mine}\n${theirs}`.split('\n').filter(line => /^[mt]/.test(line))
      expect(
        joined
          .split('\n')
          .filter(line => /^[mt]/.test(line))
          .sort(),
      ).toEqual(typed.sort())
    }),
  )
})

it('keeps each checkbox once and each title, however often the two forms of it are joined', () => {
  // Each form changes nothing when applied a second time: the time replaces an earlier one, and a
  // reference or project is added only where there is none. `$&` puts back the ` ^` before which
  // the project goes.
  const forms: Record<string, (line: string, title: string) => string> = {
    tick: line => line.replace('[ ]', '[x]'),
    time: line => line.replace(/\] (\d\d:\d\d )?/, '] 10:00 '),
    reference: line => (line.includes('^') ? line : `${line} ^tl-1`),
    project: line => (line.includes('::') ? line : line.replace(/ \^|$/, ' [project:: [[House]]]$&')),
    rename: (line, title) => line.replace(/\b[a-z]+\d\b/, title),
  }
  const edits = fc.array(fc.tuple(fc.nat(3), fc.constantFrom(...Object.keys(forms))), { maxLength: 4 })
  const start = Array.from({ length: 4 }, (_, index) => `- [ ] item${index}`)
  const edited = (who: string, changes: [number, string][]) =>
    changes.reduce((lines, [at, form]) => lines.with(at, forms[form]?.(lines[at] ?? '', `${who}${at}`) ?? ''), start)
  const titlesOf = (text: string) => text.match(/\b(item|mine|theirs)\d\b/g) ?? []
  fc.assert(
    fc.property(edits, edits, (one, other) => {
      const [base, mine, theirs] = [start, edited('mine', one), edited('theirs', other)].map(lines => lines.join('\n'))
      // Three texts always come out of the map; the check only narrows their types.
      if (base === undefined || mine === undefined || theirs === undefined) return
      const joined = mergeText(base, mine, theirs)
      expect([mergeText(base, mine, joined), mergeText(base, theirs, joined)]).toEqual([joined, joined])
      // An `item` title may vanish by renaming, so only the new titles must all be there. Where
      // both sides renamed the same line, both names stay.
      const typed = titlesOf(`${mine}\n${theirs}`).filter(title => !title.startsWith('item'))
      expect(titlesOf(joined)).toEqual(expect.arrayContaining(typed))
      // A title seen twice would be one checkbox in two forms, such as ticked on one side and
      // given a time on the other.
      expect(new Set(titlesOf(joined)).size).toBe(titlesOf(joined).length)
    }),
  )
})
