import type { Page } from '@playwright/test'

// What the tests and the pictures of the calm layout do again and again.

export const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
export const press = (page: Page, name: string | RegExp) => button(page, name).click()
export const quickField = (page: Page) => page.getByRole('textbox', { name: '快速添加待办' })
export const rows = (page: Page) => page.getByRole('region', { name: '待办' }).getByRole('listitem')

/** From now on the local store refuses whatever is written. */
export const fillStore = (page: Page) =>
  page.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError')
    }
  })

/** The weather service knows two places, and it is 27.6 degrees in both. */
export async function answerWeather(page: Page) {
  const results = [
    { name: '广州', admin1: '广东', country: '中国', latitude: 23.12, longitude: 113.25, timezone: 'Asia/Shanghai' },
    { name: '广州市', admin1: '京畿道', country: '韩国', latitude: 37.41, longitude: 127.26, timezone: 'Asia/Seoul' },
  ]
  await page.route('**/v1/search?*', route => route.fulfill({ json: { results } }))
  await page.route('**/v1/forecast?*', route => route.fulfill({ json: { current: { temperature_2m: 27.6 } } }))
}
