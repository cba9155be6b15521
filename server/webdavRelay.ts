/*
 * Sets up the relay for WebDAV: its methods, its login header and the headers passed.
 */
import { createRelay } from './relay.ts'

export const webdavRelayPath = '/api/webdav-proxy/'

export const webdavRelay = createRelay({
  methods: ['GET', 'PUT', 'DELETE', 'MKCOL', 'PROPFIND', 'REPORT'],
  loginHeader: 'x-webdav-auth',
  passedHeaders: ['content-type', 'depth', 'if-match', 'if-none-match'],
})
