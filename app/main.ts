import { createApp } from 'vue'
import App from './App.vue'
import { appLaunches } from './lifecycle'
import { HOME } from './pages'
import { startRouter } from './shell/router'
import { screensAtHand } from './shell/screenFile'
import './style/base.css'
import './style/theme.css'
// After the common styles: a screen's own come later, as they do when it is fetched.
import Home from './pages/index/index.vue'
import { followSystem } from './utils/theme'

screensAtHand.set(HOME, Home)
followSystem()
void Promise.all([appLaunches(), startRouter()]).then(() => createApp(App).mount('#app'))
// The phone-only record books have no other copy.
void navigator.storage?.persist?.()
