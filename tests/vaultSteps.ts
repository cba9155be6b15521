import type { openVaultFolder } from './vaultFolder'

export type VaultFolder = Awaited<ReturnType<typeof openVaultFolder>>

/** Somebody types in the note, and the editor saves it whole again and again. The planner writes when it has rested. */
export function typeInEditor(vault: VaultFolder, note: string, everyMs = 4000) {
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
