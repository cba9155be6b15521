// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import type { HistoryWindow } from './sheetHistory'
import { bindHistoryBackClose } from './useHistoryBackClose'

/** A window whose history steps back as browsers do: later. */
function openPage() {
  const target = new EventTarget()
  const entries: unknown[] = [null]
  const history = {
    get state() {
      return entries.at(-1)
    },
    pushState: (state: unknown) => void entries.push(state),
    back: () =>
      setTimeout(() => {
        // Takes off whichever entry is last when the timer fires, also one pushed after back() was
        // called.
        entries.pop()
        target.dispatchEvent(new Event('popstate'))
      }),
  }
  const win = Object.assign(target, { history }) as unknown as HistoryWindow
  const onClose = vi.fn()
  return {
    open: (isCovered = () => false, key = 'sheet') => bindHistoryBackClose({ key, onClose, isCovered, win }),
    onClose,
    depth: () => entries.length - 1,
    async goBack() {
      history.back()
      await settled()
    },
  }
}

const settled = () => new Promise(resolve => setTimeout(resolve, 10))

it('closes by Back, and leaves no entry when it is closed in another way', async () => {
  const page = openPage()
  const close = page.open()
  expect(page.depth()).toBe(1)
  await page.goBack()
  expect(page.onClose).toHaveBeenCalledOnce()
  // Back has already removed the entry, so closing now finds none to step over and the depth stays
  // 0.
  close()
  await settled()
  expect(page.depth()).toBe(0)

  // Closing removes the popstate listener before it steps back, so onClose isn't called a second
  // time.
  page.open()()
  await settled()
  expect(page.depth()).toBe(0)
  expect(page.onClose).toHaveBeenCalledOnce()
})

it('stays while something covers it, and has one entry when it opens again at once', async () => {
  const page = openPage()
  let isCovered = true
  page.open(() => isCovered)()
  // The step back of the first binding is still under way, so this entry is added only after its
  // popstate.
  page.open(() => isCovered)
  await settled()
  expect(page.depth()).toBe(1)
  await page.goBack()
  // Back did take the entry off, but the covered sheet added it again at once, hence a depth of 1
  // and no call.
  expect([page.depth(), page.onClose.mock.calls.length]).toEqual([1, 0])
  isCovered = false
  await page.goBack()
  expect([page.depth(), page.onClose.mock.calls.length]).toEqual([0, 1])
})

it('leaves the sheet above open when the one beneath goes, and then takes both entries back', async () => {
  const page = openPage()
  const closeLower = page.open()
  const closeUpper = page.open(undefined, 'upper')
  // The present entry belongs to the upper sheet, which is open, so nothing moves yet; the lower
  // one's entry stays beneath it.
  closeLower()
  await settled()
  expect(page.onClose).not.toHaveBeenCalled()
  closeUpper()
  // Two steps back follow each other, the second begun by the popstate of the first, so this waits
  // for the depth instead of a fixed time.
  await vi.waitFor(() => expect(page.depth()).toBe(0))
})
