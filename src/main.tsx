import './ui/theme.css'
import { registerServiceWorker } from './core/serviceWorker'
import { startApp } from './core/startApp'

startApp()
registerServiceWorker()
