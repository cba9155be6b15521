/*
 * Brings back the latest texts, then starts the app even if that fails.
 */
import './ui/theme.css'
import { registerServiceWorker } from './app/start/serviceWorker'
import { startApp } from './app/start/startApp'
import { bringBackLatestTexts } from './platform/latestTexts'

bringBackLatestTexts().finally(startApp)
registerServiceWorker()
