/*
 * Pins down how descriptionText turns HTML into plain text, and which texts it must leave alone.
 * The first table pairs a description with its reading, the second holds texts that only look like
 * markup.
 */
import { expect, test } from 'vitest'
import { descriptionText } from './descriptionText'

// An empty line in HTML is often a block with a lone break: `<div><br></div>` between two others
// gives one blank line, not two. Entities are decoded last, so `&lt;3` ends as "<3" and is never
// read as a tag.
test.each([
  ['Bring <b>tea</b> &amp; cake.<br>See you<br />\n<BR/>Ann', 'Bring tea & cake.\nSee you\n\nAnn'],
  ['<p>Agenda:</p>\n<ul>\n  <li>Budget</li>\n  <li><p>Rooms</p></li>\n</ul>', 'Agenda:\n- Budget\n- Rooms'],
  ['<div>One</div><div><br></div><div>Two&nbsp;&lt;3</div>', 'One\n\nTwo <3'],
  [
    '<a class="x" href="https://meet.example/a?b=1&amp;c=2" target="_blank">Join</a> or <a href=\'tel:+4930123\'>call</a>',
    'Join (https://meet.example/a?b=1&c=2) or call (+4930123)',
  ],
  ['<a href="https://example.org/">https://example.org</a>', 'https://example.org'],
  [
    '<a href="https://x.example/j/12?pwd=34">https://x.example/j…</a>',
    'https://x.example/j… (https://x.example/j/12?pwd=34)',
  ],
  ['<a href = "https://x.example/O\'Hara"><u>https://x.example/O\'Hara</u></a>', "https://x.example/O'Hara"],
  ['<p>Cut: <a href="https://x.example/">Join', 'Cut: Join (https://x.example/)'],
  ['<style>p { margin: 0 }</style><!-- <b> -->\n<p>Hello</p>', 'Hello'],
  ['<a href="mailto:ann@example.org?subject=Hi">ann@example.org</a>', 'ann@example.org'],
  ['<a href="javascript:alert(1)">Win</a> <a name="top">now</a></a>', 'Win now'],
  [
    '<table><tr><td>9:00</td><td>Doors</td></tr><tr><td>10:00</td><td>Start</td></tr></table>',
    '9:00 Doors \n10:00 Start',
  ],
])('%j reads %j', (description, text) => expect(descriptionText(description)).toBe(text))

// Where no tag is replaced, the text is returned before entities are decoded and ends are trimmed.
// That is why `&amp;` and the trailing blanks survive here.
test.each([
  'Join<https://meet.example/a>',
  'a < b, x <b and y> z, 2<3>1 &amp; <unknown>',
  'A comment begins with <!-- and ends later',
  'Two lines\n  and blanks  \n\n',
])('%j stays as it is', text => expect(descriptionText(text)).toBe(text))
