/**
 * Makes every picture of an HTML text fit the width of the screen. The rest of the text stays as it is. `stripEditorClass` also
 * removes the editor's "editor--" from the classes of the pictures.
 */
export function handleHtmlImage(html: string | null | undefined, stripEditorClass = false): string {
  return String(html ?? '').replace(/<img\b[^>]*>/gi, (tag) => {
    if (stripEditorClass) tag = tag.replace(/(class=(["']))(.*?)\2/gi, (whole: string) => whole.replace('editor--', ''))
    const styles = new Map<string, string>()
    const rest = tag.replace(/\sstyle=(["'])(.*?)\1/gis, (_whole, _quote, declarations: string) => {
      for (const declaration of declarations.split(';')) {
        const colon = declaration.indexOf(':')
        const name = declaration.slice(0, Math.max(colon, 0)).trim().toLowerCase()
        // A double quote would end the new attribute.
        const value = declaration
          .slice(colon + 1)
          .trim()
          .replaceAll('"', "'")
        if (name && value) styles.set(name, value)
      }
      return ''
    })
    // A style that was already there keeps its position.
    styles.set('max-width', '100%').set('height', 'auto')
    return `<img style="${[...styles].map((style) => style.join(':')).join(';')}"${rest.slice(4)}`
  })
}
