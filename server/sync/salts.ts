import { Refusal, type Service, textOf } from './call'
import type { Store } from './store'

/** Every key of an account is made from its salt: the first one stays for good. */
export function createSalts(store: Store): Service {
  const find = store.prepare('select salt from accounts where id = ?')
  const put = store.prepare('update accounts set salt = ? where id = ? and salt is null')

  return ({ method, path, body, account }) => {
    if (path[0] !== 'salt' || !['GET', 'PUT'].includes(method)) return undefined
    if (method === 'PUT') put.run(textOf(body.salt, 'salt'), account)
    const { salt } = find.get(account) as { salt: string | null }
    if (salt === null) throw new Refusal(404, 'no salt yet')
    return { body: { salt } }
  }
}
