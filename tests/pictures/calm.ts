/*
 * Pictures the journal and planning app in three states: empty for a guest, after a year of use,
 * and with very long texts. A scene is a name, the stored data and a list of steps, which run in
 * order once the page has loaded. A step is either the name of a button to press or a function
 * that gets the page, so most scenes read as a path through the app. The helpers above the list
 * cover what a press can't do, such as scrolling, importing a backup or showing an exported
 * picture.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { answerWeather, press } from '../calmSteps'
import { expect, guest, openWith } from '../fixture'
import type { Scene } from '../takePictures'
import { longTexts, yearOfUse } from '../yearOfUse'

/** The name of a button to press, or something else to do. */
type Step = string | RegExp | ((page: Page) => Promise<unknown>)

const scene = (name: string, stored: Record<string, string>, ...steps: Step[]): Scene => ({
  name,
  async open(page) {
    await openWith(page, stored)
    // With includeHidden, a heading that is hidden from assistive technology still counts, as it
    // may be while a dialog is open. It must still be visible on the screen.
    await expect(page.getByRole('heading', { level: 1, includeHidden: true })).toBeVisible()
    for (const step of steps) await (typeof step === 'function' ? step(page) : press(page, step))
    // Takes the pointer off the button pressed last, so that no hover style shows.
    await page.mouse.move(0, 0)
  },
})

/**
 * Measured in heights of the visible area: 0.7 moves by 70 percent of a screen.
 */
const scrollBy = (screens: number) => (page: Page) =>
  page.getByRole('main').evaluate((main, times) => main.scrollBy(0, times * main.clientHeight), screens)
/**
 * The browser stops at the end of the content, so 100 screens simply means the bottom unless a
 * page is longer than that.
 */
const toEnd = scrollBy(100)
const openEntry = (page: Page) => page.getByLabel('打开日记：').first().click()
const openPlan = (page: Page) => page.getByRole('main').getByRole('listitem').first().click()
const openMenu = (page: Page) => page.getByLabel('更多日记操作').first().click()
const extras = /^展开专注与逾期/

async function lookUpCity(page: Page) {
  // Comes before the search, so that its request already meets the prepared answer.
  await answerWeather(page)
  await page.getByLabel('日记内容').fill('江边的风很大，走了很久。')
  await page.getByLabel('城市').fill('广州')
  await press(page, '搜索城市天气')
  await expect(page.getByText('广东 · 中国')).toBeVisible()
}

async function importOwnBackup(page: Page) {
  // The wait for the download starts before the press. Were the press awaited first, the download
  // could begin unnoticed and the wait would run out.
  const [backup] = await Promise.all([page.waitForEvent('download'), press(page, /^导出完整备份/)])
  // The file just exported goes back in, so the import dialog shows a backup of the very data that
  // the scene stored.
  await page.locator('input[type=file]').setInputFiles(await backup.path())
  await expect(page.getByRole('dialog')).toBeVisible()
}

async function showExportedPicture(page: Page) {
  const [picture] = await Promise.all([page.waitForEvent('download'), press(page, '存为图片')])
  // As a data address the picture needs no access to the disk from within the page.
  const address = `data:image/png;base64,${await readFile(await picture.path(), 'base64')}`
  // Replaces the whole body with the picture, so this must be a scene's last step. Returning the
  // promise of decode makes evaluate wait until the picture can be painted.
  await page.evaluate(source => {
    document.body.innerHTML = `<img src="${source}" style="margin: auto">`
    return document.querySelector('img')?.decode()
  }, address)
}

/**
 * Spread after yearOfUse where it is used, so that its value wins over one stored there.
 */
const byDay = { 'hush-journal-dark': 'false' }

/**
 * Order matters within a scene: '习惯', for instance, is pressed after '年度' has opened the year. In
 * the focus scene, '09:00' means minutes and seconds, so the clock jumps ahead by nine minutes
 * after the start.
 */
export const scenes: Scene[] = [
  scene('empty onboarding', { 'hush-profile': 'null' }, '健康', '学习'),
  scene('empty today', guest),
  scene('empty today, end', guest, extras, toEnd),
  scene('empty month', guest, '本月'),
  scene('empty year', guest, '年度'),
  scene('empty year, habits', guest, '年度', '习惯'),
  scene('empty year, notes', guest, '年度', '随想日记'),
  scene('empty calendar', guest, '日历'),
  scene('empty journal', guest, '日记'),
  scene('empty me', guest, '我的'),
  scene('empty note of the day', guest, '写日记'),
  scene('empty recycle bin', guest, '我的', /^回收站/),

  scene('page today', yearOfUse),
  scene('page today, inbox', yearOfUse, /^收件箱/, scrollBy(0.7)),
  scene('page today, focus', yearOfUse, extras, '开始', page => page.clock.fastForward('09:00')),
  scene('page month', yearOfUse, '本月'),
  scene('page month, look back', yearOfUse, '本月', '根据记录补充回顾', toEnd),
  scene('page year', yearOfUse, '年度'),
  scene('page year, habits', yearOfUse, '年度', '习惯'),
  scene('page year, notes', yearOfUse, '年度', '随想日记'),
  scene('page calendar', yearOfUse, '日历'),
  scene('page calendar, end', yearOfUse, '日历', '2026-03-10', toEnd),
  scene('page me', yearOfUse, '我的'),
  scene('page me, end', yearOfUse, '我的', toEnd),

  scene('journal', yearOfUse, '日记'),
  scene('journal, search and menu', { ...yearOfUse, ...byDay }, '日记', '搜索日记', openMenu),
  scene('journal entry', { ...yearOfUse, ...byDay }, '日记', openEntry),
  scene('journal editor', yearOfUse, '日记', '写点什么', lookUpCity),
  scene('journal, deleting', yearOfUse, '日记', openMenu, page => page.getByText('删除日记').click()),
  scene('journal picture', { ...yearOfUse, ...byDay }, '日记', openEntry, showExportedPicture),

  scene('dialog task', yearOfUse, page => page.getByLabel('编辑：').nth(2).click()),
  scene('dialog habit', yearOfUse, '年度', '习惯', /^阅读/),
  scene('dialog note of the day', yearOfUse, '年度', '随想日记', /置顶/),
  scene('dialog new plan', yearOfUse, '本月', '添加计划'),
  scene('dialog goal', yearOfUse, '年度', openPlan),
  scene('dialog plan', yearOfUse, '本月', openPlan),
  scene('dialog profile', yearOfUse, '我的', '编辑资料'),
  scene('dialog appearance', yearOfUse, '外观设置'),
  scene('dialog account', yearOfUse, '我的', /^账户与同步/),
  scene('dialog reminders', yearOfUse, '我的', /^提醒设置/),
  scene('dialog import', yearOfUse, '我的', importOwnBackup),
  scene('dialog about', yearOfUse, '我的', /^关于与更新/, '检查更新'),

  scene('long today', longTexts),
  scene('long today, end', longTexts, extras, toEnd),
  scene('long month', longTexts, '本月'),
  scene('long plan', longTexts, '本月', openPlan),
  scene('long calendar', longTexts, '日历', scrollBy(0.8)),
  scene('long journal', longTexts, '日记'),
  scene('long entry', longTexts, '日记', openEntry),
  scene('long picture', longTexts, '日记', openEntry, showExportedPicture),
  scene('long note of the day', longTexts, '写日记'),
  scene('long me', longTexts, '我的'),
  scene('long recycle bin', longTexts, '我的', /^回收站/),
]
