/*
 * Checks submitAccountForm without a network: what each mode answers, what is sent, and when
 * nothing is sent.
 */
import { expect, it, vi } from 'vitest'
import { type AccountForms, type AccountMode, type FormOutcome, submitAccountForm } from './accountForm'

// The redirect address expected in the registration below is this origin.
vi.stubGlobal('location', { origin: 'https://planner.example' })

/**
 * The spaces are on purpose: they show which fields are trimmed.
 */
const filled = { nickname: ' 小安 ', email: ' ann@example.org ', password: ' secret 12 ', confirmation: ' secret 12 ' }

/**
 * One mock stands for all four requests and succeeds with a session, unless the answer overrides a
 * part of that. Errors come back in the result, as the service reports them, not as a rejection.
 */
function submit(mode: AccountMode, answer: object, changes: object = {}) {
  const form = new FormData()
  for (const [name, value] of Object.entries({ ...filled, ...changes })) form.set(name, value)
  const send = vi.fn().mockResolvedValue({ data: { session: {} }, error: null, ...answer })
  const service = { signUp: send, resetPasswordForEmail: send, updateUser: send, signInWithPassword: send }
  return { send, outcome: submitAccountForm(form, mode, service as unknown as AccountForms) }
}

// An outcome without a mode leaves the screen where it is; a sign-in answers nothing, as its
// session arrives by an event.
it.each<[string, AccountMode, object, FormOutcome]>([
  ['a sign-in', 'login', {}, {}],
  ['a wrong password', 'login', { error: new Error('Invalid login credentials') }, { message: '邮箱或密码不正确。' }],
  ['a registration', 'register', {}, { message: '', mode: 'login' }],
  [
    'a registration without a session',
    'register',
    { data: { session: null } },
    { message: '注册未自动登录：当前服务仍要求验证邮箱，请联系维护者完成账号设置。', mode: 'login' },
  ],
  ['a reset', 'recover', {}, { message: '如果这个邮箱有账户，密码重置邮件就会发到邮箱里。' }],
  ['a new password', 'update', {}, { message: '密码已更新。', mode: 'login' }],
])('tells what came of %s', async (_, mode, answer, outcome) => {
  expect(await submit(mode, answer).outcome).toEqual(outcome)
})

it('sends names without spaces around them, and passwords as they were typed', async () => {
  const { send, outcome } = submit('register', {})
  await outcome
  expect(send).toHaveBeenCalledWith({
    email: 'ann@example.org',
    password: ' secret 12 ',
    options: { data: { nickname: '小安' }, emailRedirectTo: 'https://planner.example' },
  })
})

it('sends nothing when the two passwords differ', async () => {
  // The two differ only in the spaces around them, which count in passwords.
  const { send, outcome } = submit('register', {}, { confirmation: 'secret 12' })
  expect(await outcome).toEqual({ message: '两次输入的密码不一致。' })
  expect(send).not.toHaveBeenCalled()
})
