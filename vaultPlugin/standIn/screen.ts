/*
 * Builds settings, dialogs and panes as real elements in a document without a browser, so that
 * tests can read them and send them events. The document is made once when the module loads, and
 * all applications share it. Callbacks run only when a test dispatches the event or calls the
 * method that leads to them.
 */
import { Window } from 'happy-dom'
import type * as obsidian from 'obsidian'

// The parts of the notes app's interface from which the plugin builds its screens.

export const { document } = new Window() as unknown as { document: Document }

const add = <Name extends keyof HTMLElementTagNameMap>(parent: HTMLElement, name: Name) =>
  parent.appendChild(document.createElement(name))

/**
 * Only these members exist at run time. The casts below claim the full component, so a plugin that
 * uses another one compiles but fails here.
 */
type Text = Pick<obsidian.TextComponent, 'inputEl' | 'setValue' | 'setPlaceholder' | 'onChange'>
type Button = Pick<obsidian.ButtonComponent, 'buttonEl' | 'setButtonText' | 'setCta' | 'onClick'>

export class Setting {
  readonly settingEl: HTMLElement
  private readonly nameEl: HTMLElement
  private readonly descEl: HTMLElement

  /**
   * The name and description come first. Fields and buttons follow in the order in which they are
   * added.
   */
  constructor(containerEl: HTMLElement) {
    this.settingEl = add(containerEl, 'div')
    this.nameEl = add(this.settingEl, 'strong')
    this.descEl = add(this.settingEl, 'p')
  }
  setName(text: string) {
    this.nameEl.textContent = text
    return this
  }
  setDesc(text: string) {
    this.descEl.textContent = text
    return this
  }
  addText(build: (text: obsidian.TextComponent) => unknown) {
    const inputEl = add(this.settingEl, 'input')
    const text: Text = {
      inputEl,
      setValue(value) {
        inputEl.value = value
        return this as obsidian.TextComponent
      },
      setPlaceholder(value) {
        inputEl.placeholder = value
        return this as obsidian.TextComponent
      },
      // Listens to the input event. Neither setValue() nor a test that sets inputEl.value calls
      // the listener, so the test must dispatch the event itself.
      onChange(listener) {
        inputEl.addEventListener('input', () => listener(inputEl.value))
        return this as obsidian.TextComponent
      },
    }
    build(text as obsidian.TextComponent)
    return this
  }
  addButton(build: (button: obsidian.ButtonComponent) => unknown) {
    const buttonEl = add(this.settingEl, 'button')
    const button: Button = {
      buttonEl,
      setButtonText(name) {
        buttonEl.textContent = name
        return this as obsidian.ButtonComponent
      },
      // The look of the button isn't kept. It returns the button only so that calls can be
      // chained.
      setCta() {
        return this as obsidian.ButtonComponent
      },
      onClick(listener) {
        buttonEl.addEventListener('click', event => listener(event as MouseEvent))
        return this as obsidian.ButtonComponent
      },
    }
    build(button as obsidian.ButtonComponent)
    return this
  }
}

/**
 * The plugin's dialogs extend this and fill titleEl and contentEl in onOpen(). These elements
 * aren't attached to the document, so tests reach them through shown.
 */
export class Modal {
  /** The one that is open. */
  static shown: Modal | null = null
  readonly titleEl = document.createElement('h2')
  readonly contentEl = document.createElement('div')

  constructor(readonly app: obsidian.App) {}
  open() {
    Modal.shown = this
    this.onOpen()
  }
  close() {
    // Cleared before onClose(), so a dialog opened from there stays the one shown.
    Modal.shown = null
    this.onClose()
  }
  onOpen() {}
  onClose() {}
  setTitle(title: string) {
    this.titleEl.textContent = title
    return this
  }
}

/**
 * The plugin's own tab brings display(), which fills containerEl. The element stays outside the
 * document.
 */
export class PluginSettingTab {
  readonly containerEl = document.createElement('div')
  constructor(
    readonly app: obsidian.App,
    readonly plugin: obsidian.Plugin,
  ) {}
}

export class ItemView {
  /**
   * Unlike dialogs and settings, a pane is attached to the body as soon as it is made.
   */
  readonly contentEl = add(document.body, 'div')
  constructor(readonly leaf: obsidian.WorkspaceLeaf) {}
}

/**
 * The text comes from a function, so each call gives what the editor holds at that moment and not
 * what it held at the start.
 */
export class MarkdownView {
  constructor(
    readonly file: obsidian.TFile,
    readonly editor: Pick<obsidian.Editor, 'getCursor' | 'hasFocus'>,
    readonly getViewData: () => string,
  ) {}
}
