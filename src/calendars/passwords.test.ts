import { expect, test } from 'vitest'
import { splitLogin } from './passwords'

test.each([
  ['https://ann:s3cret@cloud.example/a.ics', 'https://cloud.example/a.ics', 'ann', 's3cret'],
  [
    'https://ann%40home.example:p%40ss:w%C3%B6rd@cloud.example:8443',
    'https://cloud.example:8443',
    'ann@home.example',
    'p@ss:wörd',
  ],
  ['webcal://ann@home.example:100%@cloud.example/a', 'webcal://cloud.example/a', 'ann@home.example', '100%'],
  ['https://ann:50%25%FF@cloud.example/a', 'https://cloud.example/a', 'ann', '50%25%FF'],
  // Typed as it is, and so no address.
  ['https://ann:a#b?c@cloud.example/a', 'https://cloud.example/a', 'ann', 'a#b?c'],
  ['https://ann@cloud.example/a', 'https://cloud.example/a', 'ann', undefined],
  // Browsers take these for "https://", too.
  ['https:/ann:s3cret@cloud.example/a', 'https:/cloud.example/a', 'ann', 's3cret'],
  ['https:ann:s3cret@cloud.example/a', 'https:cloud.example/a', 'ann', 's3cret'],
  ['HTTPS:///ann:s3cret@cloud.example/a', 'HTTPS:///cloud.example/a', 'ann', 's3cret'],
])('the login in %s', (typed, address, username, password) => {
  const { login, ...rest } = splitLogin(typed)
  expect({ ...rest, ...login }).toEqual({ address, username, password })
})

test.each([
  'https://cloud.example/calendars/ann@home.example/a.ics',
  'https://cloud.example?of=ann@home.example',
  'https://cloud.example#@',
  'https:/cloud.example/ann@home.example',
  'mailto:ann@home.example',
  'ann@home.example',
  '',
])('none stands in %s', address => expect(splitLogin(address)).toEqual({ address }))
