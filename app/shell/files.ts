/** Saves a file through the browser, which then offers to open or share it. */
export function saveFile(file: Blob, name: string) {
  const link = Object.assign(document.createElement('a'), { href: URL.createObjectURL(file), download: name })
  link.click()
  // The browser needs some time to read it.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}
