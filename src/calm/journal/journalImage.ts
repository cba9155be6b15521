import type { HushProfile } from '../../accounts'
import { askPhone, phoneBridge, plannerDesktop } from '../../platform/bridges'
import { shownNoteText } from '../../vaultText'
import { avatarLetter, avatarPicture } from '../profile/avatar'
import { charactersOf } from '../profile/characters'
import { dateAndTime, formatEntryTime, type JournalEntry } from './journalEntries'

// A signed picture of one entry: first as data, what stands where, then as a drawing.

const fontStack = '-apple-system, BlinkMacSystemFont, Segoe UI, Microsoft YaHei, sans-serif'
const cardWidth = 1080
/** As much room at the right as at the left. */
const textWidth = 972
const textSize = 38
const lineHeight = 59
const maxHeight = 16_000
const addressLifeMs = 30_000

const dark = { ground: '#202020', card: '#292929', ink: '#e5e5e5', soft: '#a0a0a0', rule: '#383838' }
const light = { ground: '#f4f4f4', card: '#ffffff', ink: '#333333', soft: '#7d7d7d', rule: '#ececec' }
const avatarGround = '#535353'

type Measure = (text: string) => number

const closingMark = /^[，。、；：！？）》」』”’]$/
const openingMark = /^[（《「『“‘【]$/
/** Also an address, with all its signs. */
const latinWord = /([\p{Script=Latin}\p{M}!-~]+(?:’[\p{Script=Latin}\p{M}!-~]+)*)/u

/** What stays together where a line ends: a word, another script's character, an opening mark and what follows it. */
function unbrokenParts(paragraph: string): string[] {
  const parts: string[] = []
  let opened = ''
  for (const [index, piece] of paragraph.split(latinWord).entries()) {
    for (const part of index % 2 ? [piece] : charactersOf(piece)) {
      if (openingMark.test(part)) opened += part
      else {
        parts.push(opened + part)
        opened = ''
      }
    }
  }
  return opened ? [...parts, opened] : parts
}

/** Breaks the text between any two parts, as Chinese is set: a closing mark or a blank hangs in the margin. */
export function wrapCanvasText(measure: Measure, text: string, width: number): string[] {
  return text.split(/\r?\n/).flatMap(paragraph => {
    const lines: string[] = []
    let line = ''
    const fitting = unbrokenParts(paragraph).flatMap(part => (measure(part) > width ? charactersOf(part) : part))
    for (const part of fitting) {
      if (line && part !== ' ' && measure(closingMark.test(part) ? line : line + part) > width) {
        lines.push(line)
        line = ''
      }
      line += part
    }
    return [...lines, line]
  })
}

interface CardBox {
  x: number
  y: number
  width: number
  height: number
  color: string
}

/** A text on the card. `x` and `y` are the left end of its baseline; one wider than it may be is squeezed. */
interface CardLabel {
  x: number
  y: number
  text: string
  size: number
  color: string
  weight?: number
  maxWidth?: number
}

interface JournalCard {
  height: number
  boxes: CardBox[]
  labels: CardLabel[]
}

/** Everything on the card but the avatar. */
export function layOutCard(entry: JournalEntry, profile: HushProfile, isDark: boolean, measure: Measure): JournalCard {
  const { ground, card, ink, soft, rule } = isDark ? dark : light
  const lines = wrapCanvasText(measure, shownNoteText(entry.text), textWidth)
  const height = Math.max(608, 260 + lineHeight * lines.length + 160)
  const place = [entry.city, entry.weather].filter(Boolean).join('  ')
  return {
    height,
    boxes: [
      { x: 0, y: 0, width: cardWidth, height, color: ground },
      { x: 18, y: 18, width: 1044, height: height - 36, color: card },
      { x: 54, y: height - 58, width: 972, height: 1, color: rule },
    ],
    labels: [
      { x: 138, y: 77, text: profile.nickname || '我', size: 30, weight: 600, color: ink, maxWidth: 880 },
      { x: 138, y: 111, text: `@${profile.handle || 'my-planner'}`, size: 24, color: soft, maxWidth: 880 },
      ...lines.map((text, index) => ({ x: 54, y: 202 + lineHeight * index, text, size: textSize, color: ink })),
      { x: 54, y: height - 125, text: place, size: 23, color: soft, maxWidth: 950 },
      { x: 54, y: height - 82, text: formatEntryTime(entry, dateAndTime), size: 23, color: soft },
      { x: 54, y: height - 31, text: 'HUSH · 日记', size: 16, color: soft },
    ],
  }
}

const fontOf = ({ size, weight = 400 }: Pick<CardLabel, 'size' | 'weight'>) => `${weight} ${size}px ${fontStack}`

function drawLabel(context: CanvasRenderingContext2D, label: CardLabel): void {
  context.font = fontOf(label)
  context.fillStyle = label.color
  context.fillText(label.text, label.x, label.y, label.maxWidth)
}

/** The profile's picture, or a letter, in a disc. A picture that can't be read leaves the disc empty. */
async function drawAvatar(context: CanvasRenderingContext2D, profile: HushProfile): Promise<void> {
  context.save()
  context.beginPath()
  context.arc(85, 85, 35, 0, 2 * Math.PI)
  context.clip()
  context.fillStyle = avatarGround
  context.fillRect(50, 50, 70, 70)
  const picture = avatarPicture(profile)
  if (picture) {
    const image = new Image()
    image.src = picture
    await image.decode().then(
      () => context.drawImage(image, 50, 50, 70, 70),
      () => {},
    )
  } else {
    // Light on both cards: the dark text colour can't be read on the disc.
    drawLabel(context, { x: 69, y: 96, text: avatarLetter(profile), size: 28, color: dark.ink })
  }
  context.restore()
}

async function renderJournalImage(
  entry: JournalEntry,
  profile: HushProfile,
  isDark = true,
): Promise<HTMLCanvasElement> {
  await document.fonts.ready
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d')
  if (!context) throw new Error('图片生成失败。')
  context.font = fontOf({ size: textSize })
  const card = layOutCard(entry, profile, isDark, text => context.measureText(text).width)
  if (card.height > maxHeight) {
    throw new Error('这篇日记太长，无法生成单张图片。请导出完整数据备份，或拆成几篇后再导出图片。')
  }
  canvas.width = cardWidth
  canvas.height = card.height
  for (const { x, y, width, height, color } of card.boxes) {
    context.fillStyle = color
    context.fillRect(x, y, width, height)
  }
  await drawAvatar(context, profile)
  for (const label of card.labels) drawLabel(context, label)
  return canvas
}

// Handing it out

export const journalImageName = ({ id, date }: Pick<JournalEntry, 'id' | 'date'>) =>
  `HUSH-日记-${date}-${id.replace(/[^\w-]/g, '').slice(-12)}.png`

const isHandheld = () =>
  /Android|iPhone|iPad|iPod/.test(navigator.userAgent) ||
  (navigator.userAgent.includes('Macintosh') && navigator.maxTouchPoints > 1)

/** Whether the user has shared the file, or decided not to. */
async function shareFile(file: File): Promise<boolean> {
  if (!isHandheld() || plannerDesktop() || !navigator.canShare?.({ files: [file] })) return false
  try {
    await navigator.share({ files: [file], title: '我的日记' })
    return true
  } catch (error) {
    return error instanceof DOMException && error.name === 'AbortError'
  }
}

function downloadFile(file: File): void {
  const address = URL.createObjectURL(file)
  const link = document.createElement('a')
  link.href = address
  link.download = file.name
  link.click()
  setTimeout(() => URL.revokeObjectURL(address), addressLifeMs)
}

/** Gives the user the picture of an entry. Fails with a text for them. */
export async function exportJournalImage(entry: JournalEntry, profile: HushProfile, isDark: boolean): Promise<void> {
  const canvas = await renderJournalImage(entry, profile, isDark)
  const name = journalImageName(entry)
  if (phoneBridge()?.shareJournalImage) {
    const base64 = canvas.toDataURL('image/png').split(',')[1] ?? ''
    const answer = askPhone('shareJournalImage', name, base64) as { success?: boolean } | null
    if (!answer?.success) throw new Error('图片分享失败，请重试。')
    return
  }
  const blob = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, 'image/png'))
  if (!blob) throw new Error('图片生成失败。')
  const file = new File([blob], name, { type: 'image/png' })
  if (!(await shareFile(file))) downloadFile(file)
}
