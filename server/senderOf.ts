const GROUPS = 8
const groupsIn = (part: string) => part.split(':').filter(Boolean)

/** With IPv6, a user can choose among all addresses of the connection, which share the first 56 bits. */
export function senderOf(address: string): string {
  const isIPv6 = address.includes(':') && !address.includes('.')
  if (!isIPv6) return address
  // "::" stands for the missing groups.
  const [start = [], end = []] = address.split('::').map(groupsIn)
  const zeros = Array<string>(Math.max(0, GROUPS - start.length - end.length)).fill('0')
  const digits = [...start, ...zeros, ...end].map((group) => group.padStart(4, '0')).join('')
  return digits.slice(0, 56 / 4)
}
