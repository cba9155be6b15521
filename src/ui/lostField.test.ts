// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { fieldsOf, watchLostFields } from './lostField'

it('gives the page its keys back once somebody has paused after the task in which they typed was taken away', async () => {
  // Only `Date` is faked: the `setTimeout` awaited below has to run by the real clock.
  vi.useFakeTimers({ toFake: ['Date'] })
  watchLostFields()
  const [[name = '', id]] = Object.entries(fieldsOf('task')) as [[string, string]]
  const card = document.createElement('div')
  card.setAttribute(name, id)
  card.append(document.createElement('textarea'))
  document.body.append(card)
  const commands: string[] = []
  document.addEventListener('keydown', ({ key }) => commands.push(key))
  const press = (key: string, target: Element | null = document.body) =>
    target?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))

  press('a', card.firstElementChild)
  card.remove()
  // Lets the `MutationObserver` report the removal, which starts the pause, before the clock
  // moves.
  await new Promise(resolve => setTimeout(resolve))
  // Each key begins the pause anew.
  for (const key of ['b', 'c', 'd']) {
    // Three times 900 ms is well over the pause of 1000, but no single gap is.
    vi.advanceTimersByTime(900)
    press(key)
  }
  expect(commands).toEqual(['a'])
  // Now 1100 ms have passed since `d`, so the key ends the watch and goes through.
  vi.advanceTimersByTime(1100)
  press('n')
  expect(commands).toEqual(['a', 'n'])
  vi.useRealTimers()
})
