import { spawn } from 'node:child_process'
import { once } from 'node:events'
import type { Readable } from 'node:stream'
import { setTimeout as wait } from 'node:timers/promises'
import puppeteer from 'puppeteer-core'

const webDriverKeys = { Backspace: '\uE003', Control: '\uE009', Escape: '\uE00C', ' ': ' ', a: 'a', z: 'z' }
export type Key = keyof typeof webDriverKeys

/** What a road needs of a browser, whoever made it. */
export interface Tab {
  open(address: string): Promise<void>
  /** The value of an expression in the page. */
  read(expression: string): Promise<unknown>
  click(x: number, y: number): Promise<void>
  /** Into what has the focus; "\n" is Enter. */
  type(text: string): Promise<void>
  down(key: Key): Promise<void>
  up(key: Key): Promise<void>
  /** As a PNG file. */
  picture(): Promise<Uint8Array>
  close(): Promise<unknown>
}

/** Opens tabs that know nothing of each other. */
export interface Browser {
  newTab(): Promise<Tab>
  close(): Promise<unknown>
}

interface Page {
  goto(address: string): Promise<unknown>
  evaluate(expression: string): Promise<unknown>
  mouse: Pick<Tab, 'click'>
  keyboard: Pick<Tab, 'type' | 'down' | 'up'>
  screenshot(): Promise<Uint8Array>
  close(): Promise<unknown>
}

/** The libraries for Firefox and for Chromium name these things alike. */
export const tabOf = (page: Page): Tab => ({
  open: async address => void (await page.goto(address)),
  read: expression => page.evaluate(expression),
  click: (x, y) => page.mouse.click(x, y),
  type: text => page.keyboard.type(text),
  down: key => page.keyboard.down(key),
  up: key => page.keyboard.up(key),
  picture: () => page.screenshot(),
  close: () => page.close(),
})

export interface Hardware {
  /** One that hums, or one that the page doesn't get. */
  microphone: 'given' | 'refused'
}

// The pages of Chromium that the roads share live there, too.
const env = { ...process.env, TZ: 'Europe/Berlin' }

export async function startFirefox({ microphone }: Hardware): Promise<Browser> {
  const browser = await puppeteer.launch({
    browser: 'firefox',
    executablePath: process.env.ELSEWHERE_FIREFOX,
    headless: true,
    env,
    extraPrefsFirefox: {
      'media.navigator.streams.fake': true,
      'permissions.default.microphone': microphone === 'given' ? 1 : 2,
    },
  })
  return {
    async newTab() {
      const context = await browser.createBrowserContext()
      const page = await context.newPage()
      await page.setViewport({ width: 1280, height: 800 })
      return { ...tabOf(page), close: () => context.close() }
    },
    close: () => browser.close(),
  }
}

/** One that nobody sees. */
export async function startScreen() {
  // The program names it in its third stream.
  const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1280x900x24'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  const [display] = await once(screen.stdio[3] as Readable, 'data')
  return { DISPLAY: `:${String(display).trim()}`, close: () => screen.kill() }
}

/** Each one that runs at the same time needs a port of its own. */
export async function startWebKit({ microphone }: Hardware, port: number): Promise<Browser> {
  // It has no mode without a screen.
  const { DISPLAY, ...screen } = await startScreen()
  const driver = spawn('WebKitWebDriver', [`--port=${port}`], { env: { ...env, DISPLAY }, stdio: 'ignore' })

  async function ask(path: string, body?: object, method = 'POST') {
    const response = await fetch(`http://127.0.0.1:${port}/session${path}`, {
      method,
      body: body && JSON.stringify(body),
    })
    const { value } = await response.json()
    if (!response.ok) throw new Error(value.message || value.error)
    return value
  }
  const settings = ['--enable-media-stream=true', `--enable-mock-capture-devices=${microphone === 'given'}`]
  const wanted = { 'webkitgtk:browserOptions': { args: ['--automation', ...settings] } }
  async function begin(attempts = 50): Promise<string> {
    try {
      return (await ask('', { capabilities: { alwaysMatch: wanted } })).sessionId
    } catch (error) {
      if (attempts === 0) throw error
      await wait(100)
      return begin(attempts - 1)
    }
  }

  return {
    async newTab() {
      const session = `/${await begin()}`
      const act = (type: string, actions: object[]) =>
        ask(`${session}/actions`, { actions: [{ type, id: type, actions }] })
      const moveTo = (x: number, y: number) => ({
        type: 'pointerMove',
        x: Math.round(x),
        y: Math.round(y),
        duration: 0,
      })
      const down = (value: string) => ({ type: 'keyDown', value })
      const up = (value: string) => ({ type: 'keyUp', value })
      return {
        open: address => ask(`${session}/url`, { url: address }),
        read: expression => ask(`${session}/execute/sync`, { script: `return ${expression}`, args: [] }),
        click: (x, y) =>
          act('pointer', [moveTo(x, y), { type: 'pointerDown', button: 0 }, { type: 'pointerUp', button: 0 }]),
        type: text =>
          act(
            'key',
            Array.from(text.replaceAll('\n', '\uE007')).flatMap(value => [down(value), up(value)]),
          ),
        down: key => act('key', [down(webDriverKeys[key])]),
        up: key => act('key', [up(webDriverKeys[key])]),
        picture: async () => Buffer.from(await ask(`${session}/screenshot`, undefined, 'GET'), 'base64'),
        close: () => ask(session, undefined, 'DELETE'),
      }
    },
    async close() {
      driver.kill()
      screen.close()
    },
  }
}
