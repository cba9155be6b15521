/*
 * Loads the built plugin from its folder, gives it an app object, a module to require and globals
 * of its own, and returns handles by which a test can act as the user. The vault's files are real,
 * while panes, commands and notices are kept in memory. A repeated look at the folder tells the
 * plugin of settings changed from outside. close() must be called at the end, or that look goes
 * on.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type * as obsidian from 'obsidian'
import { createClock } from './clock'
import { document, ItemView, MarkdownView, Modal, PluginSettingTab, Setting } from './screen'
import { openVault } from './vault'

// Stands in for the notes app: it runs the built plugin over a real folder. For tests, as the app itself can't be
// installed for them.

const lookMs = 100

/** A device's own store outlives the application. */
export type Device = Map<string, string>

type PluginClass = new (app: obsidian.App, manifest: obsidian.PluginManifest) => obsidian.Plugin
interface Leaf {
  view: unknown
}

/** Opens a vault in which the plugin lies, as `npm run vault:plugin` puts it there. */
export async function openApplication(folder: string, device: Device = new Map(), clock = createClock()) {
  const { look, write, ...parts } = openVault(folder, clock)
  const pluginFolder = join(folder, '.obsidian/plugins/tolvane-bridge')
  const dataFile = join(pluginFolder, 'data.json')
  // A missing file reads as the text 'null', so loadData() gives null on a first start.
  const readData = () => (existsSync(dataFile) ? readFileSync(dataFile, 'utf8') : 'null')
  let data = readData()

  const leaves: Leaf[] = []
  const views = new Map<string, obsidian.ViewCreator>()
  const commands = new Map<string, obsidian.Command>()
  const notices: string[] = []
  let settingsPage: obsidian.PluginSettingTab | undefined
  const ends: (() => unknown)[] = []

  const app = {
    ...parts,
    loadLocalStorage: (key: string) => JSON.parse(device.get(key) ?? 'null'),
    saveLocalStorage: (key: string, value: unknown) => void device.set(key, JSON.stringify(value)),
    workspace: {
      onLayoutReady: (ready: () => void) => ready(),
      // The MarkdownView here has no getViewType(), so it is known by its class. A leaf whose view
      // is still null matches nothing.
      getLeavesOfType: (type: string) =>
        leaves.filter(({ view }) =>
          view instanceof MarkdownView ? type === 'markdown' : (view as obsidian.View)?.getViewType() === type,
        ),
      getRightLeaf: () => ({
        view: null as unknown,
        // A method and not an arrow function, as this must be the leaf: it is what the view gets
        // and what joins the list. The type must have been registered before, or there is no view
        // to open.
        async setViewState({ type }: { type: string }) {
          const view = views.get(type)?.(this as never) as unknown as { onOpen(): Promise<void> }
          this.view = view
          leaves.push(this)
          await view.onOpen()
        },
      }),
      revealLeaf: async () => {},
    },
  } as unknown as obsidian.App

  class Plugin {
    constructor(
      readonly app: obsidian.App,
      readonly manifest: obsidian.PluginManifest,
    ) {}
    /**
     * Parsed anew each time, so changing the result doesn't change what is kept.
     */
    loadData = async () => JSON.parse(data)
    async saveData(value: unknown) {
      // The text is kept before it is written, so the look below finds no difference and doesn't
      // report the plugin's own save as a change from outside.
      data = JSON.stringify(value)
      writeFileSync(dataFile, data)
    }
    addCommand = (command: obsidian.Command) => commands.set(command.name, command)
    addSettingTab(tab: obsidian.PluginSettingTab) {
      settingsPage = tab
    }
    registerView = (type: string, create: obsidian.ViewCreator) => views.set(type, create)
    registerEvent() {}
    /**
     * Kept until close(), which runs them in the order in which they were registered.
     */
    register = (end: () => unknown) => ends.push(end)
  }

  // Answers with any status and doesn't throw for a 404, so the caller must look at the status.
  const requestUrl = async ({ url, method, headers, body }: obsidian.RequestUrlParam) => {
    const answer = await fetch(url, { method, headers, body })
    return { status: answer.status, text: await answer.text() }
  }

  // This is all the plugin can import. The type check lets in only names that the real module has
  // too.
  const provided = {
    ItemView,
    MarkdownView,
    Modal,
    Notice: class {
      constructor(text: string) {
        notices.push(text)
      }
    },
    Platform: { isLinux: true },
    Plugin,
    PluginSettingTab,
    Setting,
    getAllTags: ({ tags = [] }: obsidian.CachedMetadata) => tags.map(({ tag }) => tag),
    requestUrl,
  } satisfies { [Name in keyof typeof obsidian]?: unknown }

  const module = { exports: {} as PluginClass & { default?: PluginClass } }
  // These become parameters of the function around the script, so they hide the platform's Date
  // and timers from the plugin but leave those of the tests alone. Whatever name is required, the
  // same module comes back.
  const globals = { module, exports: module.exports, require: () => provided, document, ...clock.globals }
  new Function(...Object.keys(globals), readFileSync(join(pluginFolder, 'main.js'), 'utf8'))(...Object.values(globals))
  const manifest = JSON.parse(readFileSync(join(pluginFolder, 'manifest.json'), 'utf8'))
  // Read from module and not from the earlier exports, as the script may have put another object
  // in its place. The class may be that object or its default.
  const plugin = new (module.exports.default ?? module.exports)(app, manifest)
  await plugin.onload()

  // This is the platform's own timer, so it looks every 100 real ms, however fast the plugin's
  // clock runs.
  const looking = setInterval(() => {
    look()
    const present = readData()
    if (present === data) return
    // Kept before the plugin is told, so that one change is told once.
    data = present
    plugin.onExternalSettingsChange?.()
  }, lookMs)

  return {
    app,
    notices,
    run: (name: string) => commands.get(name)?.callback?.(),
    dialog: () => Modal.shown,
    // Draws the page anew on each call, so a test has to take its elements from the latest result.
    settings() {
      settingsPage?.display()
      return settingsPage?.containerEl as HTMLElement
    },
    pane: (type: string) =>
      (app.workspace.getLeavesOfType(type)[0]?.view as obsidian.ItemView | undefined)?.contentEl as HTMLElement,
    /** Somebody writes in the note. The editor saves when told so. */
    edit(path: string) {
      // The text lives in memory as in a real editor: type() changes what the view shows, but the
      // file stays as it was until save(). The view reads text and line through closures, so it
      // sees the latest ones.
      let text = readFileSync(join(folder, path), 'utf8')
      let line = 0
      let isFocused = true
      const editor = {
        getCursor: () => ({ line, ch: 0 }),
        hasFocus: () => isFocused,
      }
      const leaf = { view: new MarkdownView(app.vault.getFileByPath(path) as obsidian.TFile, editor, () => text) }
      leaves.push(leaf)
      return {
        type(next: string, at: number) {
          text = next
          line = at
        },
        save: () => write(path, text),
        // Closes the note without saving, so what was typed since the last save() is gone.
        leave() {
          isFocused = false
          leaves.splice(leaves.indexOf(leaf), 1)
        },
      }
    },
    async close() {
      // The look stops first, so that it can't report changes to a plugin that is being unloaded.
      clearInterval(looking)
      for (const end of ends) end()
      await plugin.onunload()
    },
  }
}
