import type { AddressInfo } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { startServer } from '../../server/server'
import { guest } from '../fixture'
import { openFirefox, openWebKit, type Tab } from './browsers'

const patienceMs = 15_000

/** Waits until the expression is true in the page. */
async function see(tab: Tab, expression: string): Promise<void> {
  for (const end = Date.now() + patienceMs; Date.now() < end; await wait(100)) {
    if (await tab.read(`Boolean(${expression})`)) return
  }
  throw new Error(`Never came true: ${expression}`)
}

const seeText = (tab: Tab, text: string) => see(tab, `document.body.innerText.includes(${JSON.stringify(text)})`)

/** Presses the first control on the page with this name. */
async function press(tab: Tab, name: string): Promise<void> {
  const control = `[...document.querySelectorAll('button, input, textarea')].find(control =>
    control.offsetWidth > 0 && (control.getAttribute('aria-label') ?? control.innerText).trim() === ${JSON.stringify(name)})`
  await see(tab, control)
  await tab.read(`${control}.scrollIntoView({ block: 'center' })`)
  const middle = '(box => [box.x + box.width / 2, box.y + box.height / 2])'
  const [x, y] = (await tab.read(`${middle}(${control}.getBoundingClientRect())`)) as [number, number]
  await tab.click(x, y)
}

/** One road is one thing that people do every day. It begins at an address, with what the roads before have left. */
const roads: { name: string; address: string; walk(tab: Tab): Promise<void> }[] = [
  {
    name: 'a task and a note of today',
    address: '/',
    async walk(tab) {
      await press(tab, '快速添加待办')
      await tab.type('Water the plants\n')
      await seeText(tab, 'Water the plants')
      await press(tab, '今天的随想')
      await tab.type('A quiet morning.')
      await seeText(tab, '已保存在这台设备')
      await press(tab, '完成：Water the plants')
    },
  },
  {
    name: 'all pages',
    address: '/',
    async walk(tab) {
      for (const page of ['本月', '年度', '日历', '日记', '我的', '今日']) {
        await press(tab, page)
        await see(tab, `document.querySelector('[aria-current=page]').innerText.trim() === '${page}'`)
        await see(tab, `document.querySelector('main').innerText.length > 20`)
      }
    },
  },
  {
    name: 'a task typed with its time, and search',
    address: '/?layout=classic&view=day',
    async walk(tab) {
      await see(tab, `document.querySelector('main')`)
      await tab.type('n')
      await see(tab, `document.querySelector('[role=dialog] input:focus')`)
      await tab.type('Call Anna at 11pm \n')
      await see(tab, `!document.querySelector('[role=dialog]')`)
      await seeText(tab, 'Call Anna')
      await press(tab, 'Search\nCtrl+K')
      await see(tab, `document.querySelector('[role=dialog] input:focus')`)
      await tab.type('plants')
      await seeText(tab, 'Water the plants')
    },
  },
  {
    name: 'a time frame',
    address: '/?layout=classic&view=day',
    async walk(tab) {
      await press(tab, 'Frames')
      await press(tab, 'Create Frame')
      await see(tab, `document.querySelector('[role=dialog] input:focus')`)
      await tab.type('Mornings\n')
      await seeText(tab, 'Mornings\n9:00')
    },
  },
  {
    name: 'classic layout: an idea for some day',
    address: '/?layout=classic',
    async walk(tab) {
      await see(tab, `document.querySelector('main')`)
      await tab.type('u')
      await see(tab, `document.querySelector('[role=dialog] input:focus')`)
      await tab.type('Sail to the islands\n')
      await seeText(tab, 'Sail to the islands')
    },
  },
  {
    name: 'classic layout: a sentence for the voice input, typed',
    address: '/?layout=classic&view=day',
    async walk(tab) {
      await see(tab, `document.querySelector('main')`)
      await tab.type('v')
      await see(tab, `document.querySelector('[role=dialog] :is(textarea, [aria-label^=Hold])')`)
      // Where the browser can listen, typing has to be chosen.
      if (await tab.read(`!document.querySelector('[role=dialog] textarea')`)) await tab.type('t')
      await see(tab, `document.querySelector('[role=dialog] textarea:focus')`)
      await tab.type('Buy stamps today at 11pm\n')
      await seeText(tab, '1 new task')
      await tab.type('\n')
      await see(tab, `!document.querySelector('[role=dialog]')`)
      await seeText(tab, 'Buy stamps')
    },
  },
]

async function walkAll(name: string, tab: Tab, address: string): Promise<boolean> {
  let succeeded = true
  try {
    await tab.open(`${address}/storage-bridge.html`)
    await tab.read(`Object.assign(localStorage, ${JSON.stringify(guest)}) && null`)
    for (const road of roads) {
      try {
        await tab.open(address + road.address)
        await road.walk(tab)
        console.log(`✓ ${name}: ${road.name}`)
      } catch (error) {
        succeeded = false
        console.log(`✗ ${name}: ${road.name}\n`, error)
      }
    }
  } finally {
    await tab.close()
  }
  return succeeded
}

/** Answers whether all roads can be walked in all browsers. */
export async function walkElsewhere(firefox: string): Promise<boolean> {
  const server = await startServer('dist', 0)
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const results = [
    await walkAll('Firefox', await openFirefox(firefox), address),
    await walkAll('WebKit', await openWebKit(), address),
  ]
  server.close()
  return results.every(Boolean)
}
