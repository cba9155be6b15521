import { createRelay } from './relay.ts'

export const webhookRelayPath = '/api/webhook-proxy/'

/** For services that take a JSON text, such as an e-ink display, and let no page of another address in. */
export const webhookRelay = createRelay({
  methods: ['POST'],
  loginHeader: 'x-webhook-auth',
  passedHeaders: ['content-type'],
})
