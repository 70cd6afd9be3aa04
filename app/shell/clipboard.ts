import { toast, toastDone } from './notice'

/** Copies the text, and tells the user once that is done. */
export async function copyText(text: string, done = '已复制') {
  if (!text.trim()) return toast('暂无可复制内容')
  try {
    // Browsers only offer the clipboard over https and on localhost.
    if (navigator.clipboard) await navigator.clipboard.writeText(text)
    else copyBySelection(text)
    toastDone(done)
  } catch {
    toast('复制失败')
  }
}

function copyBySelection(text: string) {
  const field = Object.assign(document.createElement('textarea'), { value: text, readOnly: true })
  field.style.cssText = 'position:fixed;opacity:0'
  document.body.append(field)
  field.select()
  const copied = document.execCommand('copy')
  field.remove()
  if (!copied) throw new Error('the browser refused')
}
