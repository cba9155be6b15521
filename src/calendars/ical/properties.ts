// The lines of an iCalendar text (RFC 5545).

export interface Property {
  name: string
  /** As written, from the first semicolon. */
  params: string
  value: string
}

/** Long lines are cut anywhere, even within an escape, and go on after a blank. */
export function logicalLines(text: string): string[] {
  const lines: string[] = []
  for (const line of text.split(/\r\n?|\n/)) {
    const isContinued = (line[0] === ' ' || line[0] === '\t') && lines.length > 0
    if (isContinued) lines[lines.length - 1] += line.slice(1)
    else lines.push(line)
  }
  return lines.map(line => line.trim())
}

/** Parameters in quotes may hold a colon, as the names of Outlook's zones do. A quote that never ends counts for nothing. */
function colonAfterParams(line: string): number {
  let isQuoted = false
  for (let index = 0; index < line.length; index++) {
    if (line[index] === '"') isQuoted = !isQuoted
    else if (line[index] === ':' && !isQuoted) return index
  }
  return line.indexOf(':')
}

export function readProperty(line: string): Property {
  const [name = ''] = line.match(/^[^:;]*/) ?? []
  const colon = line[name.length] === ';' ? colonAfterParams(line) : name.length
  if (colon < 0) return { name, params: '', value: '' }
  return { name, params: line.slice(name.length, colon), value: line.slice(colon + 1).trim() }
}

export function paramOf({ params }: Property, name: string): string | undefined {
  if (!params) return undefined
  const [, quoted, plain] = params.match(new RegExp(`;${name}=(?:"([^"]*)"|([^";]*))`, 'i')) ?? []
  return (quoted ?? plain)?.trim() || undefined
}

export const unescapeText = (value: string) =>
  value.includes('\\')
    ? value.replace(/\\([\\,;nN])/g, (_, sign) => (sign === 'n' || sign === 'N' ? '\n' : sign))
    : value
