/*
 * Checks accountErrorText with known messages, a lost connection named inside a longer message, an
 * unknown message that passes unchanged, and errors that have no message.
 */
import { expect, it } from 'vitest'
import { accountErrorText } from './accountErrors'

it.each([
  [new Error('Invalid login credentials'), '邮箱或密码不正确。'],
  [{ message: 'TypeError: Failed to fetch (example.org)' }, '暂时连接不上网络，请稍后重试。'],
  [new TypeError('NetworkError when attempting to fetch resource.'), '暂时连接不上网络，请稍后重试。'],
  [new Error('Password is known to be weak'), 'Password is known to be weak'],
  [{}, '操作没有完成，请稍后重试。'],
  [null, '操作没有完成，请稍后重试。'],
])('tells the user what %s means', (error, text) => {
  expect(accountErrorText(error)).toBe(text)
})
