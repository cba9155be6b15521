/*
 * Creates, links and unlinks the notes of goals and projects as an operation asks. Which note
 * belongs to which target is recorded nowhere but in the frontmatter, and is looked up through the
 * metadata cache each time. A target that has a note already gets no second one, and a link that
 * is already as wanted causes no write, so an operation can be repeated once the cache knows of
 * the first run.
 */
import type { App, TFile } from 'obsidian'
import { toDateKey } from '../src/lib/civilDate'
import { ensureFrontmatter } from '../src/vaultText/grammar/frontmatter'
import { sanitizeNoteName } from '../src/vaultText/notes/noteNames'
import { fillNoteTemplate } from '../src/vaultText/notes/noteTemplate'
import { mergeNoteDescription } from '../src/vaultText/notes/sections'
import type { ProjectNoteOperation } from '../src/vaultText/rows/bridgeRows'
import { asOwnWrite, findNote, makeNote } from './notes'
import type { Settings } from './settings'

// Notes of goals and projects. Each names its goal in the frontmatter, so that the link outlives a new name.

const property = 'tolvane'
/** Stands there when the goal is gone, and the note still has tasks of the planner. */
const onlyTasks = 'tasks'
const longestName = 80

const templates = {
  goal: '# {{title}}\n\nWhy this matters, and what finished looks like.\n',
  project: '# {{title}}\n\nOne line on what done looks like.\n\n## Tasks\n',
}

/**
 * The property may be missing, a single value or a list. YAML can yield numbers, so 12 becomes
 * '12' and compares equal to an id.
 */
const idsIn = (value: unknown): string[] =>
  [value]
    .flat()
    .filter(id => id !== null && id !== undefined && id !== '')
    .map(String)

const marksOf = ({ metadataCache }: App, file: TFile) =>
  idsIn(metadataCache.getFileCache(file)?.frontmatter?.[property])

/** The tasks in such a note count. */
export const isMarked = (app: App, file: TFile) => marksOf(app, file).length > 0
/** The goals and projects whose note this is. */
export const targetsOf = (app: App, file: TFile) => marksOf(app, file).filter(id => id !== onlyTasks)

export const noteOfTarget = (app: App, targetId: string) =>
  app.vault.getMarkdownFiles().find(file => targetsOf(app, file).includes(targetId))

function changeTarget({ fileManager, metadataCache }: App, file: TFile, targetId: string, isLinked: boolean) {
  const references = Object.keys(metadataCache.getFileCache(file)?.blocks ?? {})
  const rest = references.some(name => name.startsWith('tl-')) ? [onlyTasks] : []
  return asOwnWrite(file.path, () =>
    fileManager.processFrontMatter(file, frontmatter => {
      const others = idsIn(frontmatter[property]).filter(id => id !== targetId && id !== onlyTasks)
      // Unlinking 'a' from ['a', 'b'] leaves 'b'. Unlinking it from 'a' alone leaves 'tasks' if a
      // block reference starts with 'tl-', otherwise the property goes. The target is filtered out
      // first, so linking never lists it twice.
      const ids = isLinked ? [...others, targetId] : others.length > 0 ? others : rest
      if (ids.length > 0) frontmatter[property] = ids.length > 1 ? ids : ids[0]
      else delete frontmatter[property]
    }),
  )
}

export async function textOfTemplate(app: App, path: string): Promise<string | null> {
  // The setting may leave out the ending: 'Templates/Goal' finds 'Templates/Goal.md'. Null, for an
  // empty path or a note that isn't there, makes the caller use the built-in template.
  const file = path ? findNote(app, /\.md$/i.test(path) ? path : `${path}.md`) : null
  return file && app.vault.cachedRead(file)
}

/** Answers the note; null when there is none to link. */
export async function applyToProjectNote(
  app: App,
  settings: Settings,
  operation: ProjectNoteOperation,
): Promise<TFile | null> {
  const { targetId } = operation
  if (operation.type !== 'project_note_create') {
    const file = findNote(app, operation.path)
    if (!file) return null
    const isLinked = targetsOf(app, file).includes(targetId)
    const isWanted = operation.type === 'project_note_link'
    if (isLinked !== isWanted) await changeTarget(app, file, targetId, isWanted)
    return file
  }

  const present = noteOfTarget(app, targetId)
  if (present) return present
  const { kind, title, goalTitle, description } = operation
  const [folder, template] =
    kind === 'goal'
      ? [settings.goalsFolder, settings.goalTemplate]
      : [settings.projectsFolder, settings.projectTemplate]
  const filled = fillNoteTemplate((await textOfTemplate(app, template)) ?? templates[kind], {
    title,
    goal: goalTitle,
    date: toDateKey(new Date()),
  })
  const text = mergeNoteDescription(ensureFrontmatter(filled), description ?? '').text
  const name = (folder && `${folder}/`) + sanitizeNoteName(title.slice(0, longestName))
  let path = `${name}.md`
  // With 'Garden.md' and 'Garden 2.md' taken, the note becomes 'Garden 3.md'; a note of the same
  // name is never overwritten.
  for (let count = 2; await app.vault.adapter.exists(path); count++) path = `${name} ${count}.md`
  // Replaces the first line break only, which puts the id right below the opening line of the
  // frontmatter, so the note is linked from its first save. The quotes of JSON keep YAML from
  // reading the id as a number.
  return makeNote(app, path, text.replace('\n', `\n${property}: ${JSON.stringify(targetId)}\n`))
}
