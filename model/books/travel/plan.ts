import { commaList } from '../../commaList'
import { DAY_MINUTES, addDays, daysBetween, daysFrom, minutesAfter, minutesBetween } from '../../day'
import { round } from '../../decimal'
import { groupBy } from '../../group'
import { addUp } from '../../money'
import { readJson } from '../../shape'
import { type Entry, FLIGHT, FOOD, HOLDER, LODGING, SIGHT, type Span, TRANSPORT, TRAVEL_WAYS, extras, lengthOf } from './trip'

export const TYPE_NAMES = { [TRANSPORT]: '交通', [SIGHT]: '景点', [FOOD]: '餐饮', [LODGING]: '住宿', [HOLDER]: '其他' }
export const WAYS = TRAVEL_WAYS.map((text, i) => ({ value: i + 1, text }))

type Priced = Pick<Entry, 'price' | 'otherItem'>

export const extrasOf = ({ otherItem }: Priced) => readJson(extras, otherItem) ?? []
/** The cost of the entries, including all extras. */
export const totalOf = (...entries: Priced[]) =>
  addUp(entries.flatMap((entry) => [entry, ...extrasOf(entry)].map(({ price }) => price ?? 0)))

export const titleOf = (entry: Entry) =>
  entry.type === TRANSPORT ? `${WAYS[entry.travelWay - 1]!.text}：${entry.startAddress} → ${entry.endAddress}` : entry.name || '未命名项目'
/** "09:00~10:30" */
export const hoursOf = ({ startTime, endTime }: Span) => `${startTime.slice(11, 16)}~${endTime.slice(11, 16)}`

/** Each day of a trip with its entries. They must be sorted by their start. */
export function daysOf(trip: Span, entries: Entry[]) {
  const byDay = groupBy(entries, ({ day }) => day)
  return daysFrom(trip.startTime, lengthOf(trip)).map((date, i) => {
    const all = byDay.get(date) ?? []
    return {
      id: i + 1,
      date,
      all,
      items: all.filter(({ type }) => type !== HOLDER),
      images: all.flatMap(({ images }) => commaList(images)),
    }
  })
}
export type TripDay = ReturnType<typeof daysOf>[number]

/** The day of the last entry if the trip starts on another day. The trip can't end before it. */
export const earliestEnd = (trip: Span, entries: Pick<Entry, 'day'>[], start: string) =>
  addDays(start, Math.max(0, ...entries.map(({ day }) => daysBetween(trip.startTime, day))))

/** The likely end of an entry that starts at this time. A stored entry keeps its duration. */
export function likelyEnd(type: Entry['type'], start: string, stored: Partial<Span> = {}) {
  if (stored.startTime && stored.endTime) return `${minutesAfter(start, minutesBetween(stored.startTime, stored.endTime))}:00`
  return type === LODGING ? `${addDays(start, 1)} 08:00:00` : `${minutesAfter(start, type === SIGHT ? 180 : 60)}:00`
}

/** The form for an entry, which is a new one for that day or a stored one. */
export function entryForm(entry: Pick<Entry, 'type' | 'day'> & Partial<Entry>) {
  const { type, day, startTime = `${day} 09:00:00`, endTime = `${day} 10:00:00`, price = 0, otherItem = '' } = entry
  const { name = '', startAddress = '', endAddress = '', remark = '' } = entry
  const typed = (price: number | null) => String(price || '')
  const lines = extrasOf({ price, otherItem }).map(({ name, price }) => ({ name, price: typed(price) }))
  const travelWay: number = entry.travelWay ?? 1
  return { type, startTime, endTime, travelWay, name, startAddress, endAddress, remark, price: typed(price), lines }
}
export type EntryForm = ReturnType<typeof entryForm>

/** Both times are local, so a flight across the date line may land before it starts, by less than a day. */
export function timesComplaint({ type, travelWay, startTime, endTime }: Span & { type: number; travelWay: number }) {
  const isFlight = type === TRANSPORT && travelWay === FLIGHT
  const isPossible = endTime >= startTime || (isFlight && minutesBetween(startTime, endTime) > -DAY_MINUTES)
  return !isPossible && '结束时间不能早于开始时间'
}

export function entryComplaint(form: EntryForm, trip: Span) {
  const day = form.startTime.slice(0, 10)
  const complaint = timesComplaint(form)
  if (complaint) return complaint
  if (day < trip.startTime || day > trip.endTime) return '选择的日期不在行程范围内'
  if (form.type === TRANSPORT && !(form.startAddress.trim() && form.endAddress.trim())) return '请填写出发地和目的地'
  if (form.type !== TRANSPORT && !form.name.trim()) return `请填写${TYPE_NAMES[form.type]}名称`
  const isPrice = (typed: string) => /^-?\d{0,8}(\.\d*)?$/.test(typed.trim()) && !isNaN(+typed)
  return [form, ...form.lines].some(({ price }) => !isPrice(price)) && '请输入正确的价格'
}

/** What is saved from a form. The pictures of its day aren't changed. */
export function entryBody({ lines, price, travelWay, ...form }: EntryForm) {
  const minutes = minutesBetween(form.startTime, form.endTime)
  const extras = lines.map(({ name, price }) => ({ name, price: round(+price, 2) }))
  return {
    ...form,
    travelWay: travelWay as Entry['travelWay'],
    day: form.startTime.slice(0, 10),
    price: +price,
    otherItem: JSON.stringify(extras.filter(({ name, price }) => name.trim() || price > 0)),
    duration: form.type === TRANSPORT && minutes >= 0 ? `${minutes}分钟` : '',
  }
}
