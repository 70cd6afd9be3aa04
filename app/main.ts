import { createApp } from 'vue'
import App from './App.vue'
import MissingScreen from './components/screen/MissingScreen.vue'
import { layers as drawn } from './layers'
import { appLaunches } from './lifecycle'
import { HOME } from './pages'
import { quietly, watchFiles, watchFilesOf } from './shell/appFiles'
import './shell/arrowKeys'
import { layers } from './shell/drawnLayers'
import { startRouter } from './shell/router'
import { screensAtHand } from './shell/screenFile'
import './shell/typing'
import './style/base.css'
import './style/theme.css'
// The home screen is imported after the common styles, as the styles of other screens are loaded after them.
import Home from './pages/index/index.vue'
import { followSystem } from './utils/theme'

/** By then the home grid is shown and has sent all its requests. */
const AT_REST_MS = 5000

screensAtHand.set(HOME, Home)
Object.assign(layers, drawn)
watchFiles()
followSystem()
void Promise.all([appLaunches(), startRouter(MissingScreen)]).then(() => {
  const app = createApp(App)
  watchFilesOf(app)
  app.mount('#app')
  setTimeout(() => quietly(import('./shell/newVersion').then(({ keepFilesOnPhone }) => keepFilesOnPhone())), AT_REST_MS)
})
// Books that are only stored on the phone have no other copy.
void navigator.storage?.persist?.()
