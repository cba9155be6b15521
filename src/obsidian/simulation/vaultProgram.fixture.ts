// What carries a vault's files from one laptop to another: whole files, late and in any order. It keeps their times, and
// puts a copy beside what was changed on both sides.

export interface NoteFile {
  text: string
  /** In ms, by the clock of whoever wrote it. */
  at: number
}

export type Folder = Map<string, NoteFile>

const textOf = (file: NoteFile | undefined) => file?.text

export class VaultProgram {
  private hub: Folder = new Map()
  readonly copies: string[] = []
  /** How many files it has carried. */
  carried = 0

  /** `met`: the files as this folder and the others last agreed on them. */
  carry(folder: Folder, met: Folder, name: string): void {
    const [here, there, before] = [folder.get(name), this.hub.get(name), met.get(name)]
    const isNewHere = textOf(here) !== textOf(before)
    const isNewThere = textOf(there) !== textOf(before)
    const put = (target: Folder, file: NoteFile | undefined) => (file ? target.set(name, file) : target.delete(name))
    if (isNewHere || isNewThere) this.carried++
    let file = isNewThere ? there : here
    if (isNewHere && isNewThere && textOf(here) !== textOf(there)) {
      const isHere = here && (!there || here.at > there.at || (here.at === there.at && here.text > there.text))
      const [kept, other] = isHere ? [here, there] : [there, here]
      file = kept
      if (other) this.copies.push(other.text)
    }
    for (const target of [folder, this.hub, met]) put(target, file)
  }
}
