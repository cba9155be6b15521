import { decodeHTMLStrict } from 'entities/decode'

// Many programs describe their events in HTML, others in plain text, in which an address may stand in angle brackets. A
// worker reads both, and has nothing of the browser's for it. The text is a stranger's: each pattern reads it once.

const blocks = 'p|div|h[1-6]|ul|ol|li|dl|dt|dd|table|tr|blockquote|pre|center|hr'
const others = [
  '[abisu]|strike|del|ins|em|strong|small|sub|sup|span|font|code|img|o:p',
  'col|colgroup|thead|tbody|td|th|html|head|meta|body|html-blob',
].join('|')
const known = String.raw`<(/?)(br|${blocks}|${others})(?=[\s/>])([^<>]*)>`
/** Comments and styles, too. One without an end is read to that of the text, or each beginning would be. */
const tags = new RegExp(String.raw`<!--.*?(?:-->|(?=</a>$))|<style[\s>].*?(?:</style>|(?=</a>$))|${known}`, 'gis')
const isBlock = new RegExp(`^(${blocks})$`, 'i')

/** What stands for tags until all of them are read. The first begins a line, unless one has just begun. */
const [block, bullet, lineEnd] = ['\v', '\f', '\r']

/** Where a link leads, as people write it; nothing for what could run code. */
function linkAddress(attributes: string): string {
  const [, , quoted, address = quoted ?? ''] = attributes.match(/\shref\s*=\s*(?:(["'])(.*?)\1|([^\s"']+))/is) ?? []
  return /^https?:\/\//i.test(address) ? address : (address.match(/^(?:mailto|tel):([^?]+)/i)?.[1] ?? '')
}

const plain = (label: string) => label.replace(/<[^<>]*>/g, '').trim()

/** Many programs shorten a long address that is shown. */
const isWholeAddress = (label: string) => /^https?:\/\/\S*[^\s.…]$/i.test(label)

/** The description of an event as plain text: with its lines, and with the addresses of its links. */
export function descriptionText(description: string): string {
  let [address, labelStart] = ['', 0]
  // A text that was cut may lack the end of its last link.
  const marked = `${description}</a>`.replace(tags, (tag, end, name, attributes, at) => {
    if (!name) return /(-->|<\/style>)$/i.test(tag) ? '' : tag
    // Words after a "<", as in "a <b and c> d".
    if (/[^\s/]/.test(attributes) && !attributes.includes('=')) return tag
    if (/^br$/i.test(name)) return lineEnd
    if (/^li$/i.test(name) && !end) return block + bullet
    if (isBlock.test(name)) return block
    if (/^t[dh]$/i.test(name)) return end && ' '
    if (!/^a$/i.test(name)) return ''
    const label = address && plain(description.slice(labelStart, at))
    const told = label === address || isWholeAddress(label) ? '' : ` (${address})`
    address = end ? '' : linkAddress(attributes)
    labelStart = at + tag.length
    return told
  })
  if (marked === description) return description
  const lines = marked
    .split(block)
    // Between two of them, the lines are those of the source.
    .filter(part => /[^ \t\n]/.test(part))
    .map(part => (part.endsWith(lineEnd) ? part.slice(0, -1) : part))
    .join('\n')
    .replace(/\f\n?/g, '- ')
    .replace(/\r\n?/g, '\n')
  return decodeHTMLStrict(lines).replaceAll('\u00a0', ' ').trim()
}
