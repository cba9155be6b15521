import type { SupabaseClient } from '@supabase/supabase-js'
import { accountErrorText } from './accountErrors'
import { authRedirectAddress } from './hostedClient'

/** What the account screen is asked for: signing in, signing up, a mail that resets the password, a new password. */
export type AccountMode = 'login' | 'register' | 'recover' | 'update'

/** What the service is asked through the form. */
export type AccountForms = Pick<
  SupabaseClient['auth'],
  'signUp' | 'resetPasswordForEmail' | 'updateUser' | 'signInWithPassword'
>

export interface FormOutcome {
  message?: string
  mode?: AccountMode
}

/** Sends what was filled in. A session that comes of it reaches the gate through the service's events. */
export async function submitAccountForm(
  form: FormData,
  mode: AccountMode,
  service: AccountForms,
): Promise<FormOutcome> {
  const field = (name: string) => String(form.get(name) ?? '')
  const email = field('email').trim()
  const password = field('password')
  try {
    switch (mode) {
      case 'register': {
        if (password !== field('confirmation')) return { message: '两次输入的密码不一致。' }
        const options = { data: { nickname: field('nickname').trim() }, emailRedirectTo: authRedirectAddress() }
        const { data, error } = await service.signUp({ email, password, options })
        if (error) throw error
        const message = data.session ? '' : '注册未自动登录：当前服务仍要求验证邮箱，请联系维护者完成账号设置。'
        return { message, mode: 'login' }
      }
      case 'recover': {
        const { error } = await service.resetPasswordForEmail(email, { redirectTo: authRedirectAddress() })
        if (error) throw error
        return { message: '如果这个邮箱有账户，密码重置邮件就会发到邮箱里。' }
      }
      case 'update': {
        const { error } = await service.updateUser({ password })
        if (error) throw error
        return { message: '密码已更新。', mode: 'login' }
      }
      case 'login': {
        const { error } = await service.signInWithPassword({ email, password })
        if (error) throw error
        return {}
      }
    }
  } catch (error) {
    return { message: accountErrorText(error) }
  }
}
