/*
 * Runs setUpClaude on real files in a temporary folder made for each test, then checks its answer,
 * the text of the settings file and what else lies beside it.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { setUpClaude } from './claudeDesktop'

let folder: string
let file: string
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'claude-'))
  // One folder deeper than the one just made, so that setUpClaude has to create it when there is
  // no file yet.
  file = join(folder, 'Claude', 'config.json')
})
afterEach(() => rm(folder, { recursive: true }))

async function setUp(text?: string) {
  if (text !== undefined) {
    await mkdir(join(folder, 'Claude'))
    await writeFile(file, text)
  }
  const answer = await setUpClaude(file, { command: 'node' })
  return { answer, text: await readFile(file, 'utf8').catch(() => null), files: await readdir(join(folder, 'Claude')) }
}

const entry = { Tolvane: { command: 'node' } }

it('adds the planner and keeps the rest, with a copy of the old file beside it', async () => {
  // Holds a leading mark, a foreign setting, another server and an older entry of the same name,
  // which is to be replaced.
  const old = '\uFEFF{"theme": "dark", "mcpServers": {"files": {"command": "files"}, "Tolvane": {"command": "old"}}}'
  const { answer, text, files } = await setUp(old)
  expect(answer).toMatchObject({ ok: true, action: 'added' })
  expect(JSON.parse(text ?? '')).toEqual({ theme: 'dark', mcpServers: { files: { command: 'files' }, ...entry } })
  // The settings and the backup; a third would be the temporary file left behind.
  expect(files).toHaveLength(2)
  expect(await readFile((answer as { backupPath: string }).backupPath, 'utf8')).toBe(old)
})

// For undefined no file is written at all.
it.each([undefined, '', '{}'])('fills a file with nothing in it: %j', async old => {
  const { answer, text } = await setUp(old)
  expect(answer.ok).toBe(true)
  expect(JSON.parse(text ?? '')).toEqual({ mcpServers: entry })
})

it.each(['{"mcpServers": ', '[]', '{"mcpServers": "none"}'])('leaves alone what it can’t read: %j', async old => {
  const { answer, text, files } = await setUp(old)
  expect(answer).toMatchObject({
    ok: false,
    reason: 'unparseable',
    path: file,
    manualEntry: expect.stringContaining('Tolvane'),
  })
  // Parsing fails before the copy is made, so there is no backup either.
  expect(text).toBe(old)
  expect(files).toEqual(['config.json'])
})
