import { daysBetween } from '../day'
import { fixed, round, sum } from '../decimal'
import { type RecordOf, code, day, decimal, fitting, flag, json, ranged, record, ref, required, text, whole } from '../fields'
import { type Mark, toldAtFirst } from '../marks'
import { is } from '../shape'

export const MOST_EPISODES = 99_999
export const MOST_MINUTES = 9999

const [WATCHING, DROPPED] = [0, 3] as const
export const [WATCHED, WANTED] = [1, 2] as const

/** What the user set by hand (see `marks.ts`). */
const mark = is.object({
  at: is.text(19),
  status: is.optional(is.oneOf(WATCHING, WATCHED, WANTED, DROPPED)),
  currentEpisode: is.optional(is.whole(0, MOST_EPISODES)),
  watchDate: is.optional(is.day),
})

/** A film, a series or another show. */
export const video = record('video', {
  images: text(500, '海报'),
  name: text(100, '名称'),
  type: code([0, 1, 2, 3, 4, 5, 6, 7, 8, 9], '影视类型'),
  director: text(100, '导演'),
  leadActor: text(200, '主演'),
  releaseYear: fitting(text(4, '上映年份'), (year) => /^\d{4}$/.test(year)),
  region: text(50, '地区'),
  /** Minutes of a film, or of one episode. */
  duration: ranged(whole('时长'), 0, MOST_MINUTES),
  doubanScore: ranged(decimal('豆瓣评分'), 0, 10),
  totalEpisodes: ranged(whole('总集数'), 0, MOST_EPISODES),
  currentEpisode: ranged(whole('已看集数'), 0, MOST_EPISODES),
  status: code([0, 1, 2, 3], '观看状态'),
  myScore: code([0, 1, 2, 3, 4, 5], '评分'),
  watchDate: day('观看日期'),
  tag: text(200, '标签'),
  comment: text(1000, '观后感'),
  /** The server's; null in a show that is older than they are. */
  marks: json(is.list(mark, 10_000)),
})
export type Video = RecordOf<typeof video>

/** One viewing. */
export const videoLog = record('videoLog', {
  videoId: required(ref('video', '影视')),
  time: required(day(), '请选择日期'),
  episode: ranged(whole('观看集数', 0), 0, MOST_EPISODES),
  duration: ranged(whole('时长', 0), 0, MOST_MINUTES),
  isEnd: flag(),
  remark: text(500, '备注'),
})
export type VideoLog = RecordOf<typeof videoLog>

interface VideoCountReply {
  /** The shows with an entry in the period, or watched in it by their own date; `isTold`: entries tell of that viewing. */
  videos: (Video & { isTold: boolean })[]
  videoLogs: VideoLog[]
  /** The entries' minutes by day. */
  timeMap: Record<string, number>
}

/** By their codes. */
export const MEDIA_TYPES = [
  { name: '电影', icon: '🎬', colour: '#E0706A', isEpisodic: false },
  { name: '电视剧', icon: '📺', colour: '#5B8FD9', isEpisodic: true },
  { name: '纪录片', icon: '🎞️', colour: '#5F9E6E', isEpisodic: true },
  { name: '动漫', icon: '🎨', colour: '#A07FD4', isEpisodic: true },
  { name: '综艺', icon: '🎤', colour: '#DFA92F', isEpisodic: false },
  { name: '短剧', icon: '📱', colour: '#E58AB8', isEpisodic: true },
  { name: '音乐剧', icon: '🎼', colour: '#4AB5C0', isEpisodic: false },
  { name: '话剧', icon: '🎭', colour: '#EA8B57', isEpisodic: false },
  { name: '广播剧', icon: '🎧', colour: '#7B86A8', isEpisodic: true },
  { name: '播客', icon: '🎙️', colour: '#A58466', isEpisodic: true },
] as const
export const MEDIA_STATUSES = [
  { name: '在看', icon: '👀', colour: '#9BBFB3' },
  { name: '已看', icon: '✅', colour: '#A89BC9' },
  { name: '想看', icon: '📌', colour: '#C9A99B' },
  { name: '弃剧', icon: '🚫', colour: '#9E9AAC' },
] as const
export const FILM = 0

export const getRatingText = (stars: number) => ['', '很差', '较差', '一般', '推荐', '力荐'][stars]

export const tagList = (tag: string) => tag.split(/[,，]/).filter((piece) => piece.trim())

/** How much of its episodes is watched; undefined for a show that counts none. */
export const progressPercent = ({ type, totalEpisodes, currentEpisode }: Video) =>
  MEDIA_TYPES[type].isEpisodic && totalEpisodes ? Math.min(100, round(((currentEpisode ?? 0) * 100) / totalEpisodes)) : undefined

export interface Standing {
  status: Video['status']
  currentEpisode: number
  /** When it was watched: the day of the entry that finished it, or of the last one so far. */
  watchDate: string
}
export type ShowMark = Mark<Standing>

export const standingOf = ({ status, currentEpisode, watchDate }: Video): Standing => ({
  status,
  currentEpisode: currentEpisode ?? 0,
  watchDate,
})

/** An entry of today has its time of day; one that is made up for stands at its day's end. */
export const momentOf = ({ time, createTime }: VideoLog) => (createTime.startsWith(time) ? createTime : `${time} 23:59:59`)

/** How a show stands after its entries and the user's own marks, each at its moment. */
export function rollUp(
  { type, createTime }: Pick<Video, 'type' | 'createTime'>,
  marks: readonly ShowMark[],
  logs: readonly VideoLog[],
): Standing {
  const told = toldAtFirst(marks, 'currentEpisode')
  const standing: Standing = { status: WATCHING, currentEpisode: 0, watchDate: '' }
  const steps = [
    ...marks.map((mark) => ({ at: mark.at, mark, log: undefined })),
    ...logs.map((log) => ({ at: momentOf(log), log, mark: undefined })),
  ]
  steps.sort((a, b) => a.at.localeCompare(b.at) || Number(!a.log) - Number(!b.log))
  /** The day of the entry before: of several episodes in a day the furthest counts. */
  let day = ''
  for (const { at, mark, log } of steps) {
    if (log) {
      const episode = Math.max(log.episode ?? 0, at < createTime ? told : 0)
      if (type !== FILM) standing.currentEpisode = log.time === day ? Math.max(standing.currentEpisode, episode) : episode
      if (standing.status !== WATCHED) standing.watchDate = log.time
      if (log.isEnd) standing.status = WATCHED
      else if (standing.status === WANTED) standing.status = WATCHING
    } else {
      const { at: _, ...values } = mark
      Object.assign(standing, values)
    }
    day = log?.time ?? ''
  }
  return standing
}

/** The marks of a show, also of one that was written before they were kept: they explain how it stands. */
export function marksOf(show: Video, logs: readonly VideoLog[]): readonly ShowMark[] {
  if (show.marks) return show.marks
  const now = standingOf(show)
  const first = [...logs].sort((a, b) => a.time.localeCompare(b.time) || (a.episode ?? 0) - (b.episode ?? 0))[0]
  if (!first) return [{ at: '', ...now }]
  const marks: ShowMark[] = [{ at: '', currentEpisode: Math.max(0, (first.episode ?? 0) - 1), watchDate: now.watchDate }]
  const told = rollUp(show, marks, logs)
  const { status, currentEpisode, watchDate } = now
  const own = {
    ...(status !== told.status && { status }),
    ...(currentEpisode !== told.currentEpisode && { currentEpisode }),
    // An earlier one is mostly the day on which the show was wished for.
    ...(watchDate > told.watchDate && { watchDate }),
  }
  return Object.keys(own).length ? [...marks, { at: show.updateTime, ...own }] : marks
}

/** Whether an entry tells of the viewing on the show's own date: one of years ago is about another. */
export const isTold = ({ watchDate }: Pick<Video, 'watchDate'>, logs: readonly VideoLog[]) =>
  logs.some(({ time }) => !watchDate || Math.abs(daysBetween(time, watchDate)) < 183)

/** -1 stands for all. */
interface MediaFilter {
  search: string
  status: number
  type: number
  myScore: number
  bestFirst: boolean
}

export function filterList(shows: readonly Video[], filter: MediaFilter): Video[] {
  const search = filter.search.toLowerCase()
  return shows
    .filter((show) => (['status', 'type', 'myScore'] as const).every((key) => filter[key] < 0 || show[key] === filter[key]))
    .filter(({ name, director, leadActor }) => [name, director, leadActor].some((text) => text.toLowerCase().includes(search)))
    .sort((a, b) => (filter.bestFirst ? b.myScore - a.myScore : Number(a.createTime < b.createTime) - Number(a.createTime > b.createTime)))
}

export const getEstimatedDuration = ({ type, duration, totalEpisodes, currentEpisode }: Video) =>
  (duration ?? 0) * (type === FILM ? 1 : totalEpisodes || currentEpisode || 1)

export interface Viewing {
  id: string
  show: Video
  time: string
  /** When the entry was written, "21:30"; empty without an entry. */
  watchTime: string
  episode: number
  minutes: number
}

/**
 * A period's entries, and then one viewing for each show that has none in it. Calendar and statistics both count
 * these. A show whose entries stand in the periods beside it has its minutes there, so it gets no estimate on top.
 */
export function viewingsOf({ videos, videoLogs }: VideoCountReply): Viewing[] {
  const shows = new Map(videos.map((show) => [show.id, show]))
  const logged = new Set(videoLogs.map(({ videoId }) => videoId))
  return [
    ...videoLogs.map((log) => ({
      id: `log-${log.id}`,
      show: shows.get(log.videoId)!,
      time: log.time,
      watchTime: log.createTime.slice(11, 16),
      episode: log.episode ?? 0,
      minutes: log.duration ?? 0,
    })),
    ...videos
      .filter(({ id }) => !logged.has(id))
      .map((show) => ({
        id: `show-${show.id}`,
        show,
        time: show.watchDate,
        watchTime: '',
        episode: show.type === FILM ? 0 : show.currentEpisode || show.totalEpisodes || 0,
        minutes: show.isTold ? 0 : getEstimatedDuration(show),
      })),
  ]
}

export const minutesOf = (viewings: readonly Viewing[]) => sum(viewings.map(({ minutes }) => minutes))

export function mediaStats(reply: VideoCountReply) {
  const { videos } = reply
  const viewings = viewingsOf(reply)
  const count = (fits: (show: Video) => boolean) => videos.filter(fits).length
  const types = ([0, 1, 3, 2, 4, 5, 6, 7, 8, 9] as const).map((code) => ({
    ...MEDIA_TYPES[code],
    count: count(({ type }) => type === code),
    hours: fixed(minutesOf(viewings.filter(({ show }) => show.type === code)) / 60, 1),
  }))
  return {
    totalCount: videos.length,
    totalHours: fixed(minutesOf(viewings) / 60, 1),
    totalDays: fixed(minutesOf(viewings) / 1440, 1),
    types,
    typePreference: types.filter(({ count }) => count).sort((a, b) => b.count - a.count),
    ratingDistribution: [5, 4, 3, 2, 1].map((rating) => ({ rating, count: count(({ myScore }) => myScore === rating) })),
    monthlyTrend: Array.from({ length: 12 }, (_, i) => count(({ watchDate }) => +watchDate.slice(5, 7) === i + 1)),
    fiveStarList: videos.filter(({ myScore }) => myScore === 5),
  }
}

declare module '../kinds' {
  interface Kinds {
    video: Video
    videoLog: VideoLog
  }
  interface Answers {
    appCountVideo: VideoCountReply
  }
}
