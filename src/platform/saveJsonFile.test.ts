// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { saveJsonFile } from './saveJsonFile'

afterEach(() => {
  // Assigned directly, so restoreAllMocks wouldn't take it away.
  globalThis.TolvaneNative = undefined
  vi.restoreAllMocks()
})

it('offers the indented text as a download', async () => {
  let name = ''
  let file = new Blob()
  vi.spyOn(URL, 'createObjectURL').mockImplementation(blob => {
    file = blob as Blob
    return 'blob:1'
  })
  // An arrow function would not get the link as `this`, and saveTextFile neither returns the link
  // nor adds it to the page.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    name = this.download
  })
  saveJsonFile('plans.json', { a: 1 })
  expect(name).toBe('plans.json')
  expect(await file.text()).toBe('{\n  "a": 1\n}')
})

it.each([
  ['{"success":true}', undefined],
  ['{"success":false,"error":"No room"}', 'No room'],
  ['{"success":false}', '无法导出文件，请重试。'],
  ['', '无法导出文件，请重试。'],
])('hands it to the phone shell, which answers %j', (answer, failure) => {
  const shareFile = vi.fn(() => answer)
  globalThis.TolvaneNative = { shareFile }
  const save = () => saveJsonFile('plans.json', {})
  // An answer without success has to throw, or the user would believe the file saved. Where it
  // brings no error text, FileRefusal's general message stands in.
  if (failure) expect(save).toThrow(failure)
  else save()
  expect(shareFile).toHaveBeenCalledWith('plans.json', '{}')
})
