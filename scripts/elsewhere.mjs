// npm run test:elsewhere                     walks the planner's main roads in Firefox and in Safari's engine, some by hand
// npm run test:elsewhere -- -g 'time frame'  one road, as the browser tests take their options

import { onPath, prepareBrowser, preparePrograms } from './browser.mjs'
import { buildPage } from './build.mjs'
import { installPackages } from './install.mjs'
import { runPackage } from './run.mjs'

const programs = {
  'firefox-esr': 'firefox-esr',
  'webkit2gtk-driver': 'WebKitWebDriver',
  xvfb: 'Xvfb',
  xdotool: 'xdotool',
  // Without them, that engine records no sound.
  'gstreamer1.0-libav': null,
  'gstreamer1.0-plugins-bad': null,
}

function walk() {
  process.env.ELSEWHERE_FIREFOX = onPath('firefox-esr')
  return runPackage('@playwright/test/cli.js', 'test', '--reporter=list', ...process.argv.slice(2))
}

// One road has a Chromium at its other end, and some are walked in one by hand.
const isReady = installPackages() && buildPage() && preparePrograms(programs) && (await prepareBrowser())
process.exitCode = isReady && walk() ? 0 : 1
