import { buildPage } from './build.mjs'

export const accountPage = 'dist-account'
/** Where that page looks for the stand-in of the account service. */
export const standInPort = 4199

/** Builds the page with accounts, for development and tests. Answers whether there is an up-to-date one. */
export const buildAccountPage = () =>
  buildPage(accountPage, {
    VITE_HOSTED_PROJECT_ADDRESS: `http://127.0.0.1:${standInPort}`,
    VITE_HOSTED_PUBLISHABLE_KEY: 'stand-in',
  })
