import { type App, MarkdownView, type TFile } from 'obsidian'
import { splitLines } from '../src/vaultText/grammar/taskLines'
import { normalizeNotePath } from '../src/vaultText/grammar/vaultTaskIds'
import { noteNameProblem } from '../src/vaultText/notes/noteNames'
import { normalizeNewlines } from '../src/vaultText/notes/sections'

// The one door through which the plugin changes notes. Somebody may be writing in them.

const writing = new Set<string>()

/** Whether it is this plugin that changes the note right now. */
export const isOwnWrite = (path: string) => writing.has(path)

export async function asOwnWrite<Result>(path: string, write: () => Promise<Result>): Promise<Result> {
  writing.add(path)
  try {
    return await write()
  } finally {
    writing.delete(path)
  }
}

/** Whatever could lead out of the notes, or to the settings and programs of the notes app. */
const isNotePath = (path: string) =>
  /[^/]\.md$/i.test(path) && path.split('/').every(segment => segment && !segment.startsWith('.'))

/** An umlaut has two spellings. Null also for a path that is no note's. */
export function findNote({ vault }: App, path: string): TFile | null {
  const wanted = normalizeNotePath(path)
  if (!isNotePath(wanted)) return null
  return vault.getFileByPath(wanted) ?? vault.getFileByPath(wanted.normalize('NFD'))
}

/** Why no note can be made there. */
export const newNoteProblem = (path: string) =>
  isNotePath(path) ? noteNameProblem(path.replace(/\.md$/i, ''))?.fault : 'no note may stand there'

export async function makeNote({ vault }: App, path: string, text: string): Promise<TFile> {
  const problem = newNoteProblem(path)
  if (problem) throw new Error(problem)
  const folder = path.split('/').slice(0, -1).join('/')
  if (folder && !vault.getFolderByPath(folder)) await vault.createFolder(folder)
  return asOwnWrite(path, () => vault.create(path, text))
}

/** Where the note is open; first of all, where somebody is writing in it. */
function openView({ workspace }: App, { path }: TFile) {
  const views = workspace.getLeavesOfType('markdown').map(({ view }) => view)
  const shown = views.filter((view): view is MarkdownView => view instanceof MarkdownView && view.file?.path === path)
  return shown.find(({ editor }) => editor.hasFocus()) ?? shown[0]
}

/** The line with the cursor; null when nobody is at it. */
export function lineInUse(app: App, file: TFile): number | null {
  const editor = openView(app, file)?.editor
  return editor?.hasFocus() ? editor.getCursor().line : null
}

function changesLine(before: string, after: string, index: number): boolean {
  const [old, next] = [splitLines(before).lines, splitLines(after).lines]
  if (old.length === next.length) return old[index] !== next[index]
  const isAbove = old.slice(0, index + 1).every((line, at) => line === next[at])
  const isBelow = old.slice(index).every((line, at) => line === next[next.length - old.length + index + at])
  return !isAbove && !isBelow
}

/**
 * Makes another text of the note; null leaves it. False when it has to wait: for an editor that has not saved yet, or for
 * somebody to leave the line.
 */
export async function changeNote(app: App, file: TFile, change: (text: string) => string | null): Promise<boolean> {
  const read = await app.vault.read(file)
  if ((change(read) ?? read) === read) return true
  let isDone = true
  await asOwnWrite(file.path, () =>
    app.vault.process(file, text => {
      // Written back, what is no text would be damaged.
      if (text.includes('\uFFFD')) throw new TypeError('The note is no valid UTF-8.')
      const next = change(text) ?? text
      const view = openView(app, file)
      const line = lineInUse(app, file)
      isDone =
        (!view || normalizeNewlines(view.getViewData()) === normalizeNewlines(text)) &&
        (line === null || !changesLine(text, next, line))
      return isDone ? next : text
    }),
  )
  return isDone
}
