/** Day "YYYY-MM-DD" to what went out, came in and was left on it. */
interface DayMaps {
  outList: Record<string, number | string>
  inList: Record<string, number | string>
  balance: Record<string, string>
}

/** The amount that a calendar day shows for expense (0), income (1) or balance (2): with its sign; "" for none. */
export function dayAmount({ outList, inList, balance }: DayMaps, queryType: number, day: string): string {
  const value = [outList, inList, balance][queryType]?.[day]
  const number = Number(value ?? 0)
  if (!number) return ''
  if (queryType === 2) return number > 0 ? `+${value}` : `${value}`
  return `${queryType ? '+' : '-'}${value}`
}
