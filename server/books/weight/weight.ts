import { type Member, UNIT_FIELDS, type Unit, convert, currentMember, isUnit, unitOf, weight } from '../../../model/books/weight'
import { addDays } from '../../../model/day'
import type { Kinds } from '../../../model/kinds'
import { Refusal } from '../../../model/refusal'
import { type Reading, isGiven, readId } from '../../call'
import { type Kind, ownedKind } from '../../ownedKind'
import { byYearAndMonth, during, readPeriod } from '../../period'
import { type Sql, sql } from '../../store'
import members from './height'

/** Half a year and a year return a few days too many. The app cuts them to its own number of days. */
const TREND_DAYS = new Map([
  ['1007', 7],
  ['1030', 30],
  ['2006', 184],
  ['2012', 366],
])

function readUnit(code: unknown, member: Member): Unit {
  if (!isGiven(code)) return unitOf(member)
  if (!isUnit(code)) throw new Refusal('体重单位不正确')
  return code
}

/** The days of the requested member, or else of the current one, in the requested units. */
async function daysOf(call: Reading, kind: Kind<Kinds['weight']>, when: Sql) {
  const { input } = call
  const personId = readId(input.personId)
  const member = personId ? members.own(call, personId) : currentMember(await members.rows(call))
  if (!member) return []
  const [unit, unit1] = [readUnit(input.unit, member), readUnit(input.unit1 ?? input.unit, member)]
  return (await kind.rows(call, sql`"personId" = ${member.id} AND ${when}`)).map((row) => ({
    ...row,
    weight: row.weight && convert(row.weight, row.unit as Unit, unit),
    weight1: row.weight1 && convert(row.weight1, row.unit1 as Unit, unit1),
    unit,
    unit1,
  }))
}

export default ownedKind(weight, {
  order: sql`"time"`,
  unique: ['personId', 'time'],
  filters: {
    ...byYearAndMonth('time'),
    queryType(code, { today }) {
      const days = TREND_DAYS.get(code)
      if (!days) throw new Refusal('统计周期不正确')
      return during('time', { from: addDays(today, 1 - days), to: today })
    },
  },
  check(row) {
    if (!row.weight && !row.weight1) throw new Refusal('请输入有效体重')
  },
  handlers: {
    appList(call, kind) {
      const { queryYear, queryMonth, queryType } = call.input
      return daysOf(call, kind, kind.filtered({ ...call, input: { queryYear, queryMonth, queryType } }))
    },
    async appWeightList(call, kind) {
      const period = readPeriod(call.input.queryType, call.input.reviewTime || call.today)
      return (await daysOf(call, kind, during('time', period))).map(({ time, weight, weight1 }) => ({ time, weight, weight1 }))
    },
    /** The row is identified by the member and the day, and never by the id. So a value can't move to another person. */
    appUpdate(call, kind) {
      const { input } = call
      const id = readId(input.id)
      const named = id ? kind.own(call, id) : undefined
      const personId = weight.fields.personId.read(input.personId ?? named?.personId) as number
      const member = members.own(call, personId)
      const values: Record<string, unknown> = { personId, time: input.time ?? named?.time, revision: input.revision }
      for (const [field, unitField] of Object.entries(UNIT_FIELDS))
        if (field in input) Object.assign(values, { [field]: input[field], [unitField]: readUnit(input[unitField], member) })
      return kind.save(call, values)
    },
  },
})
