/*
 * Brings a page to the sign-in form, signed out of guest mode, and from there to a filled
 * registration form. The register scene starts with the same steps as the first.
 */
import type { Page } from '@playwright/test'
import { expect, openWith } from '../fixture'
import type { Scene } from '../takePictures'

async function openSignIn(page: Page) {
  await openWith(page, { 'hush-planner-local-guest': 'false' })
  await expect(page.getByRole('heading', { name: '欢迎回来' })).toBeVisible()
}

export const scenes: Scene[] = [
  { name: 'sign in', open: openSignIn },
  {
    name: 'register',
    async open(page) {
      await openSignIn(page)
      await page.getByRole('button', { name: '还没有账号？注册' }).click()
      await page.getByLabel('昵称').fill('小安')
      await page.getByLabel('邮箱').fill('ann@example.org')
      // An inexact label would also match longer ones that contain 密码.
      await page.getByLabel('密码', { exact: true }).fill('a long password')
      await page.getByRole('button', { name: '显示密码' }).click()
    },
  },
]
