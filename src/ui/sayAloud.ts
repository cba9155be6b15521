/** The id of the line, empty otherwise, that the toast area keeps for these words. */
export const spokenLineId = 'spoken-line'

/** Has screen readers say a text that nobody sees. */
export function sayAloud(text: string): void {
  // A new element each time: the same words again are news, too.
  const words = document.createElement('span')
  words.textContent = text
  document.getElementById(spokenLineId)?.replaceChildren(words)
}
