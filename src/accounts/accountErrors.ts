const knownErrors: Record<string, string> = {
  'Invalid login credentials': '邮箱或密码不正确。',
  'Email not confirmed': '此账号仍被服务端标记为未验证，请联系维护者完成账号设置。',
  'User already registered': '这个邮箱已经注册，可以直接登录。',
}

/** What browsers say when no answer came, or none in time. */
const noAnswer = /Failed to fetch|NetworkError when attempting to fetch resource|Load failed|AbortError/

/** A failure of the account service as the user reads it. */
export function accountErrorText(error: unknown): string {
  const message = (error as { message?: unknown } | null)?.message
  if (typeof message !== 'string' || !message) return '操作没有完成，请稍后重试。'
  return knownErrors[message] ?? (noAnswer.test(message) ? '暂时连接不上网络，请稍后重试。' : message)
}
