/** Text and glyphs on a colour that the user chose: white, or dark where white would fade. */
export function inkOn(colour: string | undefined): string {
  const [red, green, blue] = (/^#(..)(..)(..)$/.exec(colour ?? '') ?? []).slice(1).map((part) => parseInt(part, 16))
  return 0.299 * red! + 0.587 * green! + 0.114 * blue! > 185 ? '#3d4a42' : '#ffffff'
}
