const isOnThisMachine = (host: string) => /^(localhost|.+\.localhost|127(\.\d+){3}|\[::1\])$/.test(host)

/** Whether the server stands on another machine than the page. */
export const isElsewhere = (address: string) => URL.canParse(address) && !isOnThisMachine(new URL(address).hostname)

/** A page that came over HTTPS reaches no other machine over HTTP: the browser refuses, and says nothing. */
export const needsHttps = (address: string, page = location.protocol) =>
  page === 'https:' && /^http:/i.test(address) && isElsewhere(address)
