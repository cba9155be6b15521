/** Of the empty line that the toast area keeps for it. */
export const announcementId = 'announcement'

/** Screen readers say it; nobody sees it. */
export function sayAloud(text: string): void {
  // A new element each time: the same words again are news, too.
  const words = document.createElement('span')
  words.textContent = text
  document.getElementById(announcementId)?.replaceChildren(words)
}
