/*
 * Checks which of several candidate texts is taken as the one that an edited text was made of.
 */
import { expect, it } from 'vitest'
import { nearestText } from './noteVersions'

// Emptying the text scores 1.5 against old, 2.5 against both lines and 1.5 against new; as lines
// are only missing, the first of the equal two is taken. For 16:00 Gym the candidates tie in lines
// and words, so the last one wins.
it.each([
  ['a line that an editor has changed', ['09:00 Gym', '15:00 Gym'], '16:00 Gym', '15:00 Gym'],
  ['a line that it has taken away, maybe without having seen the next one', ['old', 'old\nnew', 'new'], '', 'old'],
  ['a line that it has taken away, however long', ['- [ ] some long old line', 'new'], '', '- [ ] some long old line'],
  ['as many lines, but fewer words', ['Day', 'Day\n\n10:00 Cal Ann'], 'Day\n\n10:00 Call Ann', 'Day\n\n10:00 Cal Ann'],
  ['as many lines, of which none is missing', ['', 'typed\nhere'], 'typed\n\nthere', ''],
  ['a line in which somebody has written on', ['Rain.', 'Rain.\nA walk'], 'Rain.\nA walk with Ann', 'Rain.\nA walk'],
  ['a line that somebody has ticked', ['', '- [ ] Milk'], '- [x] Milk ✅ 2026-03-10', '- [ ] Milk'],
  ['no line that is like another one', ['', '- [ ] Milk'], '- [ ] Bread', ''],
  ['no line that goes on where the text ends', ['', '## Tasks of today'], '## Tasks', ''],
  ['as many lines, of which the fewest are missing', ['', 'Rain\n## Tasks'], '## Tasks\n\n- [ ] Milk', ''],
])('tells the text that was made of another by %s', (_, texts, text, nearest) => {
  expect(nearestText(texts, text)).toBe(nearest)
})
