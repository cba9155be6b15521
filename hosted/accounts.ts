/*
 * Answers the authentication calls by their path, with users kept in the database and refresh
 * tokens in memory. Signing up and signing in both lead to `openSession`, which issues a token
 * pair; `presentUser` later reads the access token back to find its user. Both sides must
 * therefore share one `AccessTokens`, since each instance signs with its own random key.
 */
import { randomUUID, scryptSync } from 'node:crypto'
import type { PGlite } from '@electric-sql/pglite'
import type { AccessTokens } from './accessTokens'
import type { Answer, Call } from './call'

// Sign-up, sign-in and sessions, as the client of the hosted service asks for them.

const sessionSeconds = 3600
const refuse = (status: number, msg: string, error_code?: string): Answer => ({
  status,
  body: { code: status, error_code, msg },
})

/**
 * Matches the columns that `findUser` selects. The password hash is not among them, so answers can
 * carry this object whole.
 */
interface User {
  id: string
  email: string
  user_metadata: object
}

/** The service can want a mail address confirmed before the first sign-in: addresses that begin so stand for that. */
const unconfirmed = /^unconfirmed/

export function createAccounts(database: PGlite, tokens: AccessTokens) {
  // From refresh token to user id. It lives as long as this instance: a new one knows none of the
  // earlier tokens.
  const refreshTokens = new Map<string, string>()
  // The address serves as salt, so equal input gives an equal hash and SQL can compare it
  // directly. Callers must pass the address in lower case, as it is stored, or the hash differs.
  const hash = (password: unknown, email: string) => scryptSync(String(password), email, 32).toString('hex')
  const lowerCase = (email: unknown) => String(email).toLowerCase()

  // The condition becomes part of the SQL text, so callers write it as a constant and pass
  // whatever comes from a request through `values`.
  async function findUser(condition: string, ...values: unknown[]): Promise<User | undefined> {
    const sql = `select id, email, user_metadata from auth.users where ${condition}`
    return (await database.query<User>(sql, values)).rows[0]
  }

  function openSession(user: User): Answer {
    // In whole seconds, as `tokens.read` expects: at 1,700,000,000,900 ms this gives
    // 1,700,003,600.
    const expires_at = Math.floor(Date.now() / 1000) + sessionSeconds
    const refresh_token = randomUUID()
    refreshTokens.set(refresh_token, user.id)
    const access_token = tokens.create({ sub: user.id, role: 'authenticated', exp: expires_at })
    const session = { access_token, refresh_token, token_type: 'bearer', expires_in: sessionSeconds, expires_at, user }
    return { status: 200, body: session }
  }

  async function signUp({ email, password, data = {} }: Record<string, unknown>): Promise<Answer> {
    const address = lowerCase(email)
    if (await findUser('email = $1', address)) return refuse(422, 'User already registered', 'user_already_exists')
    const sql = 'insert into auth.users (email, password, user_metadata) values ($1, $2, $3)'
    await database.query(sql, [address, hash(password, address), JSON.stringify(data)])
    // Read again because the insert supplies no id, and the session needs one.
    const user = (await findUser('email = $1', address)) as User
    return unconfirmed.test(address) ? { status: 200, body: user } : openSession(user)
  }

  async function signIn({ email, password, refresh_token }: Record<string, unknown>): Promise<Answer> {
    const address = lowerCase(email)
    // A refresh token takes precedence over a password. The id is compared as text, so an unknown
    // token simply finds no row.
    const user = refresh_token
      ? await findUser('id::text = $1', refreshTokens.get(String(refresh_token)) ?? '')
      : await findUser('email = $1 and password = $2', address, hash(password, address))
    return user ? openSession(user) : refuse(400, 'Invalid login credentials', 'invalid_credentials')
  }

  async function presentUser({ method, body, authorization }: Call): Promise<Answer> {
    const user = await findUser('id::text = $1', tokens.read(authorization)?.sub ?? '')
    if (!user) return refuse(401, 'This endpoint requires a valid Bearer token', 'no_authorization')
    // Only the password can be changed here; other fields of the body are ignored. Hashing with
    // the stored address lets the next sign-in compute the same value.
    if (method === 'PUT' && body.password) {
      const sql = 'update auth.users set password = $1 where id = $2'
      await database.query(sql, [hash(body.password, user.email), user.id])
    }
    return { status: 200, body: user }
  }

  // Any other path gives undefined, which tells the caller that the call was not one of these.
  return async function answer(call: Call): Promise<Answer | undefined> {
    switch (call.path) {
      case '/auth/v1/signup':
        return signUp(call.body)
      case '/auth/v1/token':
        return signIn(call.body)
      case '/auth/v1/logout':
        return { status: 204 }
      case '/auth/v1/recover':
        return { status: 200, body: {} }
      case '/auth/v1/user':
        return presentUser(call)
    }
  }
}
