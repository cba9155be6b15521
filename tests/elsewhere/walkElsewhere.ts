/*
 * Walks through everyday use of the planner: writing and ticking tasks, changing pages, searching,
 * going back, and switching to goals. Each test gets a tab whose storage is already filled, opens
 * a path, acts by pointer or keyboard, and polls the page until the result shows. Presses wait for
 * their control by themselves, but shortcut keys are aimed at no element, so the tests wait for
 * the planner's main area or a visible text before typing one.
 */
import { guest, longDone } from '../fixture'
import type { Point } from '../gestures'
import { press, see, seeText, test, typeIntoDialog } from './road'

test('a task and a note of today', async ({ tab }) => {
  await tab.open('/')
  await press(tab, '快速添加待办')
  await tab.type('Water the plants\n')
  await seeText(tab, 'Water the plants')
  await press(tab, '今天的随想')
  await tab.type('A quiet morning.')
  await seeText(tab, '已保存在这台设备')
  await press(tab, '完成：Water the plants')
  await see(tab, `document.querySelector('[aria-label="取消完成：Water the plants"]')`)
})

test('all pages', async ({ tab }) => {
  await tab.open('/')
  for (const page of ['本月', '年度', '日历', '日记', '我的', '今日']) {
    await press(tab, page)
    await see(tab, `document.querySelector('[aria-current=page]').innerText.trim() === '${page}'`)
    // The mark in the navigation could change while the page itself stays empty, so some text has
    // to be there too.
    await see(tab, `document.querySelector('main').innerText.length > 20`)
  }
})

test('a task typed with its time, and search', async ({ tab }) => {
  await tab.open('/?layout=classic&view=day')
  await see(tab, `document.querySelector('main')`)
  await tab.type('n')
  await typeIntoDialog(tab, 'Call Anna at 11pm \n')
  await see(tab, `!document.querySelector('[role=dialog]')`)
  await seeText(tab, 'Call Anna')
  await press(tab, 'Search')
  await typeIntoDialog(tab, 'anna')
  await see(tab, `document.querySelector('[role=dialog]').innerText.includes('Call Anna')`)
})

test('a running task, ticked and opened again on one place', async ({ tab }) => {
  const hour = await tab.read('new Date().getHours()')
  test.skip(hour === 0, 'The day stands at its top then, and moves with its header.')
  // At 9:40 this gives a task from 9:00 to 11:00, which is running now and still runs if the hour
  // turns during the test.
  const call = { id: 'call', title: 'Call', startTime: `${hour}:00`, duration: 120 }
  // The tab already stands on a page of the planner's address, so this storage is the one the
  // planner reads when it opens next. The block returns undefined, which becomes null as the
  // answer.
  await tab.read(`(date => {
    localStorage['dar-adarave-tasks'] = JSON.stringify([{ ...${JSON.stringify(call)}, date }])
  })(new Date().toLocaleDateString('sv')) ?? null`)
  await tab.open('/?layout=classic')
  await seeText(tab, 'Now: Call')
  const box = `document.querySelector('[data-date-column] [aria-label="Mark complete"]').getBoundingClientRect()`
  // Waits until a point just inside the checkbox really hits a card, so that nothing lies over it
  // when it is clicked.
  await see(tab, `document.elementFromPoint(${box}.x + 5, ${box}.y + 5)?.closest('[data-task-id]')`)
  const middle = `(({ x, y, width, height }) => ({ x: x + width / 2, y: y + height / 2 }))(${box})`
  // Measured once for all three clicks: a checkbox that moved when ticked would be missed by the
  // next click.
  const { x, y } = (await tab.read(middle)) as Point
  for (const isDone of [true, false, true]) {
    await tab.click(x, y)
    // For isDone true the text must be gone: false !== true holds. For false it must be back: true
    // !== false holds.
    await see(tab, `document.body.innerText.includes('Now: Call') !== ${isDone}`)
  }
})

test('Back shows what has been written and erased since', async ({ tab }) => {
  await tab.open('/')
  await see(tab, `document.querySelector('main')`)
  await tab.open('/?layout=classic')
  await see(tab, `document.querySelector('main')`)
  await tab.type('n')
  await typeIntoDialog(tab, 'Call Anna today\n')
  await seeText(tab, 'Call Anna')
  // Deferred so that the read can answer before the navigation takes its page away.
  await tab.read('setTimeout(() => history.back())')
  await see(tab, `document.querySelector('[aria-label="完成：Call Anna"]')`)
  // Clears the storage from a page of the same address, so that Back returns to a planner whose
  // data vanished while it was away.
  await tab.open('/storage-bridge.html')
  await tab.read('localStorage.clear()')
  await tab.read('setTimeout(() => history.back())')
  await seeText(tab, '先本机体验')
})

test('a time frame', async ({ tab }) => {
  await tab.open('/?layout=classic&view=day')
  await press(tab, 'Frames')
  await press(tab, 'Create Frame')
  await typeIntoDialog(tab, 'Mornings\n')
  await seeText(tab, 'Mornings\n9:00')
})

test('an idea for some day', async ({ tab }) => {
  await tab.open('/?layout=classic')
  await see(tab, `document.querySelector('main')`)
  await tab.type('u')
  await typeIntoDialog(tab, 'Sail to the islands\n')
  await seeText(tab, 'Sail to the islands')
})

test.describe('with goals', () => {
  test.use({ stored: { ...guest, ...longDone, 'dar-adarave-goals-projects-enabled': 'true' } })

  test('the goals space and back, and a press reaches the space that is shown', async ({ tab }) => {
    // Asks which space takes a press at one point, not which spaces exist in the document. For
    // shows(false) a day header must be found, so its negation is false and equals isGoals; for
    // shows(true) it must be missing.
    const shows = (isGoals: boolean) =>
      see(
        tab,
        `(() => {
          const hit = document.elementFromPoint(innerWidth * 0.7, innerHeight * 0.6)
          const space = hit.closest('main')
          return space && !hit.closest('.set-aside') && !space.querySelector('[data-day-header]') === ${isGoals}
        })()`,
      )
    await tab.open('/?layout=classic')
    await shows(false)
    await tab.type('g')
    await shows(true)
    await tab.type('g')
    await shows(false)
  })
})
