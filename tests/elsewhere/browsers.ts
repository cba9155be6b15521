import { spawn } from 'node:child_process'
import { once } from 'node:events'
import type { Readable } from 'node:stream'
import { setTimeout as wait } from 'node:timers/promises'
import puppeteer from 'puppeteer-core'

/** What a road needs of a browser, whoever made it. */
export interface Tab {
  open(address: string): Promise<void>
  /** The value of an expression in the page. */
  read(expression: string): Promise<unknown>
  click(x: number, y: number): Promise<void>
  /** Into what has the focus; "\n" is Enter. */
  type(text: string): Promise<void>
  close(): Promise<unknown>
}

export async function openFirefox(executablePath: string): Promise<Tab> {
  const browser = await puppeteer.launch({ browser: 'firefox', executablePath, headless: true })
  const page = await browser.newPage()
  await page.setViewport({ width: 1280, height: 800 })
  return {
    open: async address => void (await page.goto(address)),
    read: expression => page.evaluate(expression),
    click: (x, y) => page.mouse.click(x, y),
    type: text => page.keyboard.type(text),
    close: () => browser.close(),
  }
}

const driverPort = 4479

export async function openWebKit(): Promise<Tab> {
  // It has no mode without a screen, so it gets one that nobody sees. The program names it in its third stream.
  const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1280x900x24'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  const [display] = await once(screen.stdio[3] as Readable, 'data')
  const driver = spawn('WebKitWebDriver', [`--port=${driverPort}`], {
    env: { ...process.env, DISPLAY: `:${String(display).trim()}` },
    stdio: 'ignore',
  })

  async function ask(path: string, body?: object, method = 'POST') {
    const response = await fetch(`http://127.0.0.1:${driverPort}/session${path}`, {
      method,
      body: body && JSON.stringify(body),
    })
    const { value } = await response.json()
    if (!response.ok) throw new Error(value.message || value.error)
    return value
  }
  async function begin(attempts = 50): Promise<string> {
    try {
      return (await ask('', { capabilities: {} })).sessionId
    } catch (error) {
      if (attempts === 0) throw error
      await wait(100)
      return begin(attempts - 1)
    }
  }
  const session = `/${await begin()}`
  const act = (type: string, actions: object[], more = {}) =>
    ask(`${session}/actions`, { actions: [{ type, id: type, actions, ...more }] })

  return {
    open: address => ask(`${session}/url`, { url: address }),
    read: expression => ask(`${session}/execute/sync`, { script: `return ${expression}`, args: [] }),
    click: (x, y) =>
      act('pointer', [
        { type: 'pointerMove', x: Math.round(x), y: Math.round(y), duration: 0 },
        { type: 'pointerDown', button: 0 },
        { type: 'pointerUp', button: 0 },
      ]),
    type: text =>
      act(
        'key',
        Array.from(text.replaceAll('\n', '\uE007')).flatMap(value => [
          { type: 'keyDown', value },
          { type: 'keyUp', value },
        ]),
      ),
    async close() {
      await ask(session, undefined, 'DELETE').finally(() => {
        driver.kill()
        screen.kill()
      })
    },
  }
}
