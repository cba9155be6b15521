import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'

interface Claims {
  sub: string
  role: 'authenticated'
  exp: number
}

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')

export type AccessTokens = ReturnType<typeof createAccessTokens>

/** HS256 tokens, signed with a key of their own. */
export function createAccessTokens() {
  const key = randomBytes(32)
  const sign = (text: string) => createHmac('sha256', key).update(text).digest()
  return {
    create(claims: Claims): string {
      const text = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(claims)}`
      return `${text}.${sign(text).toString('base64url')}`
    },
    /** The claims of the request's token; null when it has none that is valid now. */
    read(authorization = ''): Claims | null {
      const [header, body, signature = ''] = authorization.replace(/^Bearer /, '').split('.')
      const [expected, given] = [sign(`${header}.${body}`), Buffer.from(signature, 'base64url')]
      if (!body || given.length !== expected.length || !timingSafeEqual(given, expected)) return null
      const claims: Claims = JSON.parse(Buffer.from(body, 'base64url').toString())
      return claims.exp * 1000 > Date.now() ? claims : null
    },
  }
}
