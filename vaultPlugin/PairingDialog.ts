/*
 * Shows a small form in Obsidian, hands the typed code to the given function and closes once that
 * reports no problem.
 */
import { type App, Modal, Setting } from 'obsidian'

/** Asks for the code that the planner shows. `pair` answers why it can't be done. */
export class PairingDialog extends Modal {
  constructor(
    app: App,
    private readonly pair: (code: string) => Promise<string | null>,
  ) {
    super(app)
  }

  override onOpen() {
    this.setTitle('Pair with your planner')
    // Code and busy flag live in this call, so each opening starts afresh.
    let code = ''
    let isBusy = false
    const setting = new Setting(this.contentEl)
      .setName('Pairing code')
      .setDesc('Your planner shows it, in its settings under "Obsidian Integration".')
    const submit = async () => {
      // Enter and the button both lead here, so a second press must not pair twice.
      if (isBusy) return
      isBusy = true
      setting.setDesc('Pairing …')
      const problem = await this.pair(code).finally(() => {
        isBusy = false
      })
      // A problem takes the place of the hint, and the dialog stays open for another try.
      if (problem) setting.setDesc(problem)
      else this.close()
    }
    setting.addText(text => {
      text.setPlaceholder('xxxx-xxxx-xxxxx').onChange(value => {
        code = value
      })
      text.inputEl.addEventListener('keydown', event => {
        if (event.key === 'Enter') submit()
      })
      text.inputEl.focus()
    })
    new Setting(this.contentEl).addButton(button => button.setButtonText('Pair').setCta().onClick(submit))
  }

  override onClose() {
    this.contentEl.replaceChildren()
  }
}
