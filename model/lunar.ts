import { addDays, daysBetween, daysInMonth, weekday } from './day'
import { twoDigits } from './decimal'

/*
 * The lunar calendar from 1899 to 2300. Phones load this with every calendar, so it is a table, which is a hundred times smaller
 * than the library that it was made with. `lunar.test.ts` compares the two.
 */
const FIRST_YEAR = 1899
const FIRST_DAY = '1899-02-10'

/**
 * Each year has four characters, which are a number in base 36. It holds the number of the leap month (0 for none), then one bit
 * for each month with 30 days, and then by how many days 清明 is later than 4 April.
 */
const YEARS = `
  3rdc4t9k3g9s6wk07kpx3d0w3qnk7hpg63ds3t004uua69eo802e3scw3po04mgl5uq83a9c3t7640b487qf436o3yog549h6ixs31pc4pqs3eps6wls5hr6436o3yp2
  62ls3ptc4g9x3t0g67uo43v73g5s4shj6jow39gw3pva3qvk63ds57is3txc3ssw554i3qkw4o2f39ls3qvk4plx3b4w409c5dpf3z4w3ql43qls3a003qza3rdc3eow
  43f843f43d0g3wxf3qnk4omf3a8w3t744uud3sww3scw4rlg3po01tbs31lc3aa83t7a1768400w5d903yog2b4q3psw31pc3b6e0llc43gw5hr9436o15k03psz3ptc
  4mzs0alc3eq84t5h3g5s0ks04o1g39gw3pv41vhe3a8w57iv3txc0zo02bzp3qkw39hs0xqs0xu84pm13bj4174g2kkm3z4w3wwg1uxw0gv43qz44ppe0lk01aae3fps
  3d0w13sl141c3a1s3rdv102821pn3sww3scw2b3q0wj437w03a2d0hxs102o2eci400w2k4715jk0wnk4mhh0ew00i1c176r43v42omg1a1s15k03pt20wog0fa80llg
  3gb40n0w1a2b0ks04o1j0gc00wq81vhh3a8w100g21lw0zog555k0xg00gcw0xqu0xu80hwg10t0174g16002ic313s027zb0gv40xu81wkl0lk01aa8195w0kog13so
  0er40gxc0y92102o0n4w215g0zm80xbk1t4i37w03mpj3b2o3u002ecl400w3yog548k0wnk4mhl380w3ec0176u43v4436o5d9g15ls3psw4mlf3a000y8n3sy83g68
  43790ksw39gw3ptg3qnk1vhn3a8w3t5c4uqu0zog3s5s4o1h39w00xqo1voi3b1c3txz174g16005d1x3yhs0teo0xqs3rds4pqj0lk01aa8433a3dtc15dc0tid3mpc
  3rfk205f0n5s4uon3sr40xbk1uwm37ww3mwg0zvo176o57ii408015xs2c0m0xg039hs0xqt0xu8176o5etf1a8w2kiv16003qlc1v1i0gww0y8g4t5w0n4w1aa81602
  39v40xh20xps0gww3rdh100g0n4w2c7n3scw2b3r0te80xqo1vom3b5s3tzk57hg400w5d953yow3mn44g5y3rds3eps40b843v4436o3yoz39f43ptj3mpc3rfk4tad
  3gao3g5s4shg3qk04o1l39hs3mxc3t7r40bk3txc57dh3z4g3qkw1uwj39hs3qvs3qz4176o5eth43eo3z4w2c0k3qlc4o6j3a1s0y8g4t9i3g9s43f41yg53d0w3qls
  4okj0gww3syf3tzk3g9s2dsm3scw3po04m9h08gg3a9c3t7540b42ko7400w3yog549h0wo008k04pn73eps176g1aq8436o3yp20ga80wog4g9w3t0g0lkw1ac23g5s
  4shi0xf40gc03pv93q340h402edv3txc57dj15zk0xg04o2e39i80xqo1vok0i00409c5dpe
`.replace(/\s/g, '')
const MOST_MONTHS = 13

export interface LunarMonth {
  month: number
  isLeap: boolean
  /** The solar day on which the month begins. */
  first: string
  days: number
}

const codeOf = (year: number) => parseInt(YEARS.slice((year - FIRST_YEAR) * 4, (year - FIRST_YEAR) * 4 + 4), 36)
const isKnown = (year: number) => year >= FIRST_YEAR && codeOf(year) > 0

const years: LunarMonth[][] = []

/** The twelve or thirteen months of a lunar year. The list is empty if the year isn't known. */
export function lunarMonths(year: number): LunarMonth[] {
  if (!isKnown(year)) return []
  // Each year begins where the one before it ends.
  for (let next = FIRST_YEAR + years.length; next <= year; next++) {
    const before = years.at(-1)?.at(-1)
    let first = before ? addDays(before.first, before.days) : FIRST_DAY
    const [leap, lengths] = [codeOf(next) % 16, codeOf(next) >> 4]
    const months: LunarMonth[] = []
    for (let i = 0; i < (leap ? MOST_MONTHS : MOST_MONTHS - 1); i++) {
      const days = 29 + ((lengths >> i) & 1)
      // A leap month has the same number as the month before it.
      months.push({ month: leap && i >= leap ? i : i + 1, isLeap: leap > 0 && i === leap, first, days })
      first = addDays(first, days)
    }
    years.push(months)
  }
  return years[year - FIRST_YEAR]!
}

export const qingmingOf = (year: number) => `${year}-04-${twoDigits(4 + (codeOf(year) >> (4 + MOST_MONTHS)))}`

const MONTHS = [...'正二三四五六七八九十冬腊']
const UNITS = [...'十一二三四五六七八九']

/** "三月", "闰二月". */
export const lunarMonthText = ({ month, isLeap }: Pick<LunarMonth, 'month' | 'isLeap'>) => `${isLeap ? '闰' : ''}${MONTHS[month - 1]}月`
/** "初一". */
export const lunarDayText = (day: number) =>
  ({ 10: '初十', 20: '二十', 30: '三十' })[day] ?? ['初', '十', '廿'][Math.floor(day / 10)]! + UNITS[day % 10]

const LUNAR_FESTIVALS: Record<string, string> = {
  '1-1': '春节',
  '1-15': '元宵节',
  '2-2': '龙头节',
  '5-5': '端午节',
  '7-7': '七夕节',
  '8-15': '中秋节',
  '9-9': '重阳节',
  '12-8': '腊八节',
}
const SOLAR_FESTIVALS: Record<string, string> = {
  '1-1': '元旦节',
  '2-14': '情人节',
  '3-8': '妇女节',
  '3-12': '植树节',
  '3-15': '消费者权益日',
  '4-1': '愚人节',
  '5-1': '劳动节',
  '5-4': '青年节',
  '6-1': '儿童节',
  '7-1': '建党节',
  '8-1': '建军节',
  '9-10': '教师节',
  '10-1': '国庆节',
  '10-31': '万圣节前夜',
  '11-1': '万圣节',
  '12-24': '平安夜',
  '12-25': '圣诞节',
}
/** The keys are the month, which of its weeks it is (0 is the last one) and the weekday. */
const WEEK_FESTIVALS: Record<string, string> = {
  '3-0-1': '全国中小学生安全教育日',
  '5-2-0': '母亲节',
  '5-3-0': '全国助残日',
  '6-3-0': '父亲节',
  '9-3-6': '全民国防教育日',
  '10-1-1': '世界住房日',
  '11-4-4': '感恩节',
}
function solarFestival(date: string): string | undefined {
  const [month, day] = [+date.slice(5, 7), +date.slice(8, 10)]
  const inWeek = (turn: number) => WEEK_FESTIVALS[`${month}-${turn}-${weekday(date)}`]
  const isLast = day + 7 > daysInMonth(date)
  return SOLAR_FESTIVALS[`${month}-${day}`] ?? inWeek(Math.ceil(day / 7)) ?? (isLast ? inWeek(0) : undefined)
}

/**
 * The solar terms from 1912 to 2110. The first number says when the term came in 2000, in days since the beginning of that year.
 * The second says how much longer than 365.24 days its year is, in ten-thousandths of a day.
 */
const TERMS = `
  小寒 5.37 26 大寒 20.097 28 立春 34.855 26 雨水 49.684 27 惊蛰 64.612 26 春分 79.644 22 清明 94.808 22 谷雨 110.1 21
  立夏 125.528 20 小满 141.068 18 芒种 156.704 17 夏至 172.4 16 小暑 188.138 16 大暑 203.856 16 立秋 219.538 17 处暑 235.148 18
  白露 250.658 18 秋分 266.047 21 寒露 281.316 22 霜降 296.44 24 立冬 311.44 24 小雪 326.34 26 大雪 341.151 27 冬至 355.898 27
`
  .trim()
  .split(/\s+/)

/** Returns "立冬" on the day on which it begins, and "" on most days. */
export function solarTermOf(date: string): string {
  const [year, month] = [+date.slice(0, 4), +date.slice(5, 7)]
  if (year < 1912 || year > 2110) return ''
  // Each month has two terms, of three words each.
  for (const place of [6 * month - 6, 6 * month - 3]) {
    const [name, days, longer] = TERMS.slice(place, place + 3)
    const begins = Number(days) + (365.24 + Number(longer) / 10_000) * (year - 2000)
    if (Math.floor(begins) === daysBetween('2000-01-01', date)) return name!
  }
  return ''
}

/**
 * What a calendar shows below a solar day: "初一", and on some days a festival such as "中秋节". Undefined outside the known years.
 */
export function lunarOf(date: string): { day: number; dayText: string; monthText: string; festival: string } | undefined {
  const year = +date.slice(0, 4)
  const month = [...lunarMonths(year - 1), ...lunarMonths(year)].findLast(({ first }) => first <= date)
  const day = month && daysBetween(month.first, date) + 1
  if (!day || day > month.days) return undefined
  const isNewYearsEve = addDays(date, 1) === lunarMonths(year)[0]?.first
  const festival =
    (!month.isLeap && LUNAR_FESTIVALS[`${month.month}-${day}`]) ||
    (isNewYearsEve && '除夕') ||
    solarFestival(date) ||
    (date === qingmingOf(year) && '清明节') ||
    ''
  return { day, dayText: lunarDayText(day), monthText: lunarMonthText(month), festival }
}
