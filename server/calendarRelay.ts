import { createRelay } from './relay.ts'

export const calendarRelayPath = '/api/calendar-proxy/'

export const calendarRelay = createRelay({
  methods: ['GET'],
  loginHeader: 'x-calendar-auth',
  passedHeaders: ['accept'],
  // Published calendars often lie with another host than the one that gave out the address.
  followsElsewhere: true,
})
