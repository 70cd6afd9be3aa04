import { average, round } from '../decimal'
import { durationText } from '../duration'
import { type RecordOf, colour, fitting, flag, moment, ranged, recordKind, text, whole, worded } from '../fields'

/** From the hardest to the softest. */
export const SHAPES = ['硬球', '结块', '裂纹', '光滑', '软块', '糊状', '水状'].map((text, i) => ({
  value: `/static/bb/${i + 1}.png`,
  text,
}))
export const COLOURS = [
  { value: '#FCCC2C', text: '金黄' },
  { value: '#C79F62', text: '棕黄' },
  { value: '#6B3906', text: '深棕' },
  { value: '#00431A', text: '墨绿' },
  { value: '#030303', text: '黑色' },
  { value: '#B00204', text: '红色' },
]
export const USUAL_COLOUR = '#C79F62'
export const BLEEDING = ['没有血', '有血'] as const
export const STICKING = ['不粘马桶', '粘马桶'] as const

export const timeText = (seconds: number) => `${Math.floor(seconds / 60)}分${seconds % 60}秒`

/** A visit to the toilet. It stores the words that the editor shows. */
export const stool = recordKind('stool', {
  time: moment(),
  /** In seconds. */
  duration: worded(ranged(whole('耗时', 0), 0), (seconds) => timeText(Number(seconds))),
  shape: worded(
    fitting(text(40, '形状'), (path) => SHAPES.some(({ value }) => value === path)),
    (path) => SHAPES.find(({ value }) => value === path)?.text,
  ),
  color: worded(colour(), (colour) => COLOURS.find(({ value }) => value === colour)?.text),
  quantity: text(10, '分量'),
  sensation: text(10, '排便感觉'),
  smell: text(10, '气味'),
  bleeding: flag('是否有血', BLEEDING),
  stickToilet: flag('是否粘马桶', STICKING),
  abdominalFeeling: text(10, '腹胀感'),
  location: text(10, '地点'),
  remark: text(200, '备注'),
})
export type Stool = RecordOf<typeof stool>

export const averageText = (visits: readonly Pick<Stool, 'duration'>[]) =>
  durationText(average(visits.map(({ duration }) => duration ?? 0)), 'withoutHours')

/** The percentage of visits without blood. */
export const healthRate = (visits: readonly Pick<Stool, 'bleeding'>[]) =>
  visits.length ? round((100 * visits.filter(({ bleeding }) => !bleeding).length) / visits.length) : 100

declare module '../kinds' {
  interface Requests {
    listStool: ListRequest<'stool'> & { queryMonth?: string }
    countStool: { month?: string }
  }
  interface Answers {
    /** The number of visits, how long they took together, and how many were in the month. */
    countStool: { total: number; seconds: number; ofMonth: number }
  }
}
