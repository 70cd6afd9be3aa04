import { type Ref, inject, onBeforeUnmount, onMounted } from 'vue'
import { addHolder, backHolder } from '@/shell/backKey'
import { topScreen } from '@/shell/router'
import { screenKey } from './useScreen'

/**
 * For whatever covers a screen until it is closed. The back key and Escape close it. The focus moves into it, to the element
 * marked `data-first` or to the layer itself, and returns afterwards.
 */
export function useLayer(layer: Ref<HTMLElement | null | undefined>, close: () => void) {
  const opener = document.activeElement as HTMLElement | null
  const letGo = addHolder({ close, screen: inject(screenKey, undefined)?.key, layer: () => layer.value ?? null })
  onMounted(() => layer.value!.contains(document.activeElement) || focusIn(layer.value!))
  onBeforeUnmount(() => {
    letGo()
    if (!document.activeElement || document.activeElement === document.body || layer.value?.contains(document.activeElement))
      opener?.focus({ preventScroll: true })
  })
}

function focusIn(layer: HTMLElement) {
  layer.tabIndex = -1
  ;(layer.querySelector<HTMLElement>('[data-first]') ?? layer).focus({ preventScroll: true })
}

const topLayer = () => backHolder(topScreen.value?.key)
addEventListener('keydown', (event) => {
  const top = topLayer()
  if (event.key === 'Escape' && !event.isComposing && top?.layer) top.close()
})
// The Tab key would otherwise move the focus to the screen behind.
addEventListener('focusin', ({ target }) => {
  const layer = topLayer()?.layer?.()
  if (layer && !layer.contains(target as Node) && layer.closest('.phone')?.contains(target as Node)) focusIn(layer)
})
