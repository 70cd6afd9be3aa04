import { shallowRef } from 'vue'
import { toast } from '@/shell/notice'
import { storage } from '@/shell/storage'
import { useScreen } from '@/use/useScreen'
import { type ColourChoice, DEFAULT_THEME } from './kindColours'

/** The colours of the View tab that are stored on this phone. They are read each time the screen is shown. */
export function useViewColours() {
  const choice = shallowRef<ColourChoice>({ currentTheme: DEFAULT_THEME.id, moduleColors: {} })

  function read() {
    let { moduleColors } = choice.value
    try {
      moduleColors = { ...JSON.parse(storage.getSync('moduleColors') || '{}') }
    } catch {
      console.warn('加载本地颜色配置失败')
    }
    choice.value = { currentTheme: storage.getSync('currentTheme') || DEFAULT_THEME.id, moduleColors }
  }
  read()
  useScreen().onShow(read)

  /** Returns whether it was stored. */
  function keep(next: ColourChoice) {
    try {
      storage.setSync('moduleColors', JSON.stringify(next.moduleColors))
      storage.setSync('currentTheme', next.currentTheme)
    } catch (error) {
      console.error('保存颜色配置失败', error)
      toast('保存失败')
      return false
    }
    choice.value = next
    return true
  }

  return { choice, keep }
}
