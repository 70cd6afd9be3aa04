/** The expense, income and balance of each day, by "YYYY-MM-DD". */
interface DayMaps {
  outList: Record<string, number | string>
  inList: Record<string, number | string>
  balance: Record<string, string>
}

/** The amount that a calendar day shows for expense (0), income (1) or balance (2), with its sign. "" if there is none. */
export function dayAmount({ outList, inList, balance }: DayMaps, queryType: number, day: string): string {
  const value = [outList, inList, balance][queryType]?.[day]
  const number = Number(value ?? 0)
  if (!number) return ''
  if (queryType === 2) return number > 0 ? `+${value}` : `${value}`
  return `${queryType ? '+' : '-'}${value}`
}
