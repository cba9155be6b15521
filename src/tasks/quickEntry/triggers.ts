import { followsWord, hideLinks, wordCharacter } from './hiddenText'

// The notations that open the suggestion list: "[[" a note, "#" a tag, "@" a date, "~" a time, "$" a deadline, "!" a priority and "%"
// a duration.

export interface Trigger {
  /** What stands after the trigger character. */
  partial: string
  startIndex: number
  endIndex: number
}

export type TriggerFinder = (text: string, caret: number) => Trigger | null

const restOfWord = new RegExp(`^(?:${wordCharacter}|[_!])+`, 'u')

/** Finds the notation before the caret, with the whole word that the caret stands in. None works in links or after a word. */
const triggerFinder =
  (notation: RegExp): TriggerFinder =>
  (text, caret) => {
    const rest = /\s/.test(text.charAt(caret - 1)) ? null : text.slice(caret).match(restOfWord)
    const endIndex = caret + (rest?.[0].length ?? 0)
    const match = hideLinks(text).slice(0, endIndex).match(notation)
    if (match?.index === undefined || followsWord(text, match.index)) return null
    return { partial: match[1] ?? '', startIndex: match.index, endIndex }
  }

export const findTagTrigger = triggerFinder(/#((?:\p{L}[\p{L}\p{N}_/-]*)?)$/u)
export const findDateTrigger = triggerFinder(/@([\w\s/,-]+)$/)
export const findTimeTrigger = triggerFinder(/~([\w\s:]+)$/)
export const findDeadlineTrigger = triggerFinder(/\$([\w\s/,-]+)$/)
export const findDurationTrigger = triggerFinder(/%(\d*)$/)
/** Exclamation marks at the start or after white space: elsewhere they only stress. */
export const findPriorityTrigger = triggerFinder(/(?<!\S)(!+)$/)

/** The wiki link that the caret stands in, as long as it isn't closed. */
export const findNoteTrigger: TriggerFinder = (text, caret) => {
  const match = text.slice(0, caret).match(/\[\[([^[\]]*)$/)
  return match?.index === undefined ? null : { partial: match[1] ?? '', startIndex: match.index, endIndex: caret }
}

export const matchKnownTags = (partial: string, knownTags: string[]) =>
  knownTags.filter(tag => tag.toLowerCase().startsWith(partial.toLowerCase())).sort()
