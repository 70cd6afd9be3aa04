/** Returns -1 if `a` is the older version, 1 if it is the newer one, and 0 if they are the same or one is unknown. */
export function compareVersion(a: string, b: string): -1 | 0 | 1 {
  if (!a || !b) return 0
  const [left, right] = [a, b].map((version) => version.split('.').map((part) => Number(part) || 0)) as [number[], number[]]
  for (let i = 0; i < Math.max(left.length, right.length); i++) {
    const difference = (left[i] ?? 0) - (right[i] ?? 0)
    if (difference) return difference < 0 ? -1 : 1
  }
  return 0
}
