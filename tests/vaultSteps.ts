import type { Page } from '@playwright/test'
import { expect } from './fixture'
import { press } from './gestures'
import type { openVaultFolder } from './vaultFolder'

export type VaultFolder = Awaited<ReturnType<typeof openVaultFolder>>

/** Somebody types in the note, and the editor saves it whole again and again. The planner writes when it has rested. */
export function typeInEditor(vault: VaultFolder, note: string, everyMs = 8000) {
  const words: string[] = []
  const timer = setInterval(() => {
    words.push(`word${words.length}`)
    vault.write(note, `${vault.read(note)}${words.at(-1)}\n`)
  }, everyMs)
  return {
    words,
    stop: () => clearInterval(timer),
  }
}

/** The vault's code comes only once the answer is called. */
export async function holdVaultCode(page: Page) {
  let letIn = () => {}
  const isLetIn = new Promise<void>(resolve => {
    letIn = resolve
  })
  await page.route(/\/vault-[^/]*\.js$/, async route => {
    await isLetIn
    await route.continue()
  })
  return letIn
}

/** The day's note, ready to be written at its end. */
export async function openDay(page: Page) {
  await press(page, /^Daily Note/)
  const note = page.getByRole('dialog').getByRole('textbox', { name: 'Daily Note' })
  const shown = page.getByRole('dialog').getByRole('button', { name: 'Edit Daily Note' })
  await expect(note.or(shown).first()).toBeVisible()
  if (!(await note.isVisible())) await shown.press('Enter')
  await note.press('ControlOrMeta+End')
  return note
}
