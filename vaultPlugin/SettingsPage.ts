/*
 * Builds the plugin's settings page out of what its owner answers and hands changes back to it.
 * Nothing is kept here: display() empties the page and fills it from the owner's current settings,
 * first the pairing, then the text fields. A field reports a change while it is being typed in, so
 * the owner has to cope with half-written values.
 */
import { type App, type Plugin, PluginSettingTab, Setting } from 'obsidian'
import { completionWindowOf } from '../src/vaultText/rows/bridgeRows'
import { foldersIn, type Settings, tagsIn } from './settings'

/**
 * What the page needs of the plugin. unpair() resolves to null when it worked and otherwise to the
 * text to show.
 */
interface Owner {
  settings(): Settings
  change(changes: Partial<Settings>): void
  copyName(): string
  rename(name: string): void
  /** What goes wrong at the moment. */
  problem(): string | null
  openPairing(): void
  unpair(): Promise<string | null>
}

/**
 * Setting key, label and description. "as const" keeps the keys as literal types, so that
 * settings[key] below is known to be a text.
 */
const texts = [
  ['goalsFolder', 'Folder for goals', 'Where the note of a new goal is made.'],
  ['projectsFolder', 'Folder for projects', 'Where the note of a new project is made.'],
  ['goalTemplate', 'Template for goals', 'The path of a note. {{title}}, {{date}} and {{description}} are filled in.'],
  ['projectTemplate', 'Template for projects', 'The same for projects; {{goal}} is the goal that they belong to.'],
  ['dailyTemplate', 'Template for daily notes', 'For the days whose first line comes from the planner.'],
] as const

export class SettingsPage extends PluginSettingTab {
  constructor(
    app: App,
    plugin: Plugin,
    private readonly owner: Owner,
  ) {
    super(app, plugin)
  }

  private addText(name: string, description: string, value: string, change: (text: string) => void) {
    new Setting(this.containerEl)
      .setName(name)
      .setDesc(description)
      .addText(text => text.setValue(value).onChange(change))
  }

  override display() {
    const { containerEl, owner } = this
    const settings = owner.settings()
    // display() also runs again after unpairing, so the old rows have to go first.
    containerEl.replaceChildren()

    const pairing = new Setting(containerEl).setName('Pairing')
    if (settings.pairing) {
      const day = new Date(settings.pairing.pairedAt).toLocaleDateString()
      // A present problem takes the place of the pairing date.
      pairing.setDesc(owner.problem() ?? `Paired since ${day}. Your other copies of this vault follow by themselves.`)
      pairing.addButton(button =>
        button.setButtonText('Unpair').onClick(async () => {
          const problem = await owner.unpair()
          // On failure the page stays as it is and just the description changes; on success it is
          // drawn anew with the button for pairing.
          if (problem) pairing.setDesc(problem)
          else this.display()
        }),
      )
    } else {
      pairing.setDesc('Start the pairing in your planner, in its settings under "Obsidian Integration".')
      pairing.addButton(button => button.setButtonText('Enter pairing code').setCta().onClick(owner.openPairing))
    }

    this.addText('Name of this copy', 'How your planner calls this device.', owner.copyName(), name =>
      owner.rename(name),
    )
    this.addText(
      'Further folders with tasks',
      'Besides your daily notes and those of goals and projects, parted by commas.',
      settings.folders.join(', '),
      text => owner.change({ folders: foldersIn(text) }),
    )
    this.addText('Tags of notes with tasks', 'Notes that have one of these.', settings.tags.join(', '), text =>
      owner.change({ tags: tagsIn(text) }),
    )
    // The parsed number isn't written back into the field; what was typed stands there until the
    // page is drawn again.
    this.addText(
      'Days that a done task is taken in',
      'From those further notes, 7 to 90.',
      String(settings.completionWindowDays),
      text => owner.change({ completionWindowDays: completionWindowOf(text) }),
    )
    for (const [key, name, description] of texts)
      this.addText(name, description, settings[key], text => owner.change({ [key]: text.trim() }))
  }
}
