/** A digit of any script as one of ours. The digits of a script follow each other. */
function digitOf(digit: string): string {
  const code = digit.codePointAt(0)!
  let zero = code
  while (/^\p{Nd}/u.test(String.fromCodePoint(zero - 1))) zero--
  return String((code - zero) % 10)
}

/**
 * The number that somebody has typed, pasted or dictated, as `Number` reads it: "¥1,234.50", "１２３４．５" and "1.234,50" become
 * "1234.50", "1234.5" and "1234.50". A comma separates thousands if exactly three digits follow, and is the decimal point
 * otherwise. A text that isn't a number, such as "免费", stays as it is.
 */
export function plainNumber(typed: string): string {
  const number = typed
    .normalize('NFKC')
    .replace(/\p{Nd}/gu, digitOf)
    .replace(/[\p{Cf}\p{Sc}]/gu, '')
    .replace(/−/g, '-')
    .replace(/[。٫]/g, '.')
    .replace(/(\d)\s*元\s*$/, '$1')
    .replace(/(\d)[\s'’٬](?=\d{3}(?!\d))/g, '$1')
    .trim()
  if (!/^[-\d.,]*$/.test(number)) return typed
  return number
    .replace(/^-?[1-9]\d{0,2}(\.\d{3})+(?=,\d*$)|^-?[1-9]\d{0,2}(\.\d{3}){2,}$/, (thousands) => thousands.replaceAll('.', ''))
    .replace(/^-?[1-9]\d{0,2}(,\d{3})+(?!\d)/, (thousands) => thousands.replaceAll(',', ''))
    .replaceAll(',', '.')
}
