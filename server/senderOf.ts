/** Whoever has an IPv6 address may choose among those of his line, which share the first 56 bits. */
export function senderOf(address: string): string {
  const [start = '', end] = address.split('::')
  const halves = [start, end ?? ''].map((half) => half.split(':').filter(Boolean))
  const zeros = end === undefined ? [] : Array<string>(8 - halves.flat().length).fill('0')
  const groups = [...halves[0]!, ...zeros, ...halves[1]!].map((group) => group.padStart(4, '0'))
  return address.includes('.') || !address.includes(':') ? address : groups.join('').slice(0, 14)
}
