import { createApp } from 'vue'
import App from './App.vue'
import { appLaunches } from './lifecycle'
import { startRouter } from './shell/router'
import './style/base.css'
import './style/theme.css'
import { followSystem } from './utils/theme'

followSystem()
void Promise.all([appLaunches(), startRouter()]).then(() => createApp(App).mount('#app'))
// The phone-only record books have no other copy.
void navigator.storage?.persist?.()
