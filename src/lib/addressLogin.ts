// What ends a login is an "@" before the path. One that was typed with a "#" or "?" in it makes the address none. After
// "https:", browsers take any number of slashes for two.
const form = /^(\s*(?:https?:|\w+:\/)\/*)([^/?#]*)@(.*)$/is
const oddForm = /^(\s*(?:https?:|\w+:\/)\/*)([^/]*)@(.*)$/is

/** An address without the login that stands in it, and that login as it was typed. */
export function loginApart(typed: string): { address: string; login?: string } {
  // Stored settings may hold something else than a text.
  const [, scheme, login, rest] = (URL.canParse(typed) ? form : oddForm).exec(typed) ?? []
  return login === undefined ? { address: typed } : { address: `${scheme}${rest}`, login }
}
