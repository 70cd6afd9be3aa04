import { addDays } from '../day'
import { fixed, round, sum } from '../decimal'
import {
  type RecordOf,
  belongsTo,
  code,
  day,
  decimal,
  fitting,
  flag,
  ranged,
  recordKind,
  required,
  text,
  whole,
  worded,
  wordless,
} from '../fields'
import { searchFor } from '../search'
import { type Course, facts, follow } from '../progress'

export const MOST_EPISODES = 99_999
export const MOST_MINUTES = 9999

export const [WATCHING, WATCHED, WANTED, DROPPED] = [0, 1, 2, 3] as const

/** The codes are the indexes. */
export const MEDIA_TYPES = [
  { name: '电影', drawing: 'clapper-board', colour: '#E0706A', isEpisodic: false },
  { name: '电视剧', drawing: 'television', colour: '#5B8FD9', isEpisodic: true },
  { name: '纪录片', drawing: 'film-frames', colour: '#5F9E6E', isEpisodic: true },
  { name: '动漫', drawing: 'artist-palette', colour: '#A07FD4', isEpisodic: true },
  { name: '综艺', drawing: 'microphone', colour: '#DFA92F', isEpisodic: false },
  { name: '短剧', drawing: 'mobile-phone', colour: '#E58AB8', isEpisodic: true },
  { name: '音乐剧', drawing: 'musical-score', colour: '#4AB5C0', isEpisodic: false },
  { name: '话剧', drawing: 'performing-arts', colour: '#EA8B57', isEpisodic: false },
  { name: '广播剧', drawing: 'headphone', colour: '#7B86A8', isEpisodic: true },
  { name: '播客', drawing: 'studio-microphone', colour: '#A58466', isEpisodic: true },
] as const
export const MEDIA_STATUSES = [
  { name: '在看', drawing: 'eyes', colour: '#9BBFB3' },
  { name: '已看', drawing: 'check-mark-button', colour: '#A89BC9' },
  { name: '想看', drawing: 'pushpin', colour: '#C9A99B' },
  { name: '弃剧', drawing: 'prohibited', colour: '#9E9AAC' },
] as const

/** A film, a series or another show. */
export const video = recordKind('video', {
  images: wordless(text(500, '海报')),
  name: text(100, '名称'),
  type: worded(
    code([0, 1, 2, 3, 4, 5, 6, 7, 8, 9], '影视类型'),
    MEDIA_TYPES.map(({ name }) => name),
  ),
  director: text(100, '导演'),
  leadActor: text(200, '主演'),
  releaseYear: fitting(text(4, '上映年份'), (year) => /^\d{4}$/.test(year)),
  region: text(50, '地区'),
  /** In minutes, for a film or for one episode. */
  duration: ranged(whole('时长'), 0, MOST_MINUTES),
  doubanScore: ranged(decimal('豆瓣评分'), 0, 10),
  totalEpisodes: ranged(whole('总集数'), 0, MOST_EPISODES),
  currentEpisode: ranged(whole('已看集数'), 0, MOST_EPISODES),
  status: worded(
    code([0, 1, 2, 3], '观看状态'),
    MEDIA_STATUSES.map(({ name }) => name),
  ),
  myScore: worded(code([0, 1, 2, 3, 4, 5], '评分'), String),
  watchDate: day('观看日期'),
  tag: text(200, '标签'),
  comment: text(1000, '观后感'),
  facts,
})
export type Video = RecordOf<typeof video>

/** One time that the user watched it. */
export const videoLog = recordKind('videoLog', {
  videoId: required(belongsTo('video', '影视')),
  time: required(day(), '请选择日期'),
  episode: ranged(whole('观看集数', 0), 0, MOST_EPISODES),
  duration: ranged(whole('时长', 0), 0, MOST_MINUTES),
  isEnd: flag('是否完结'),
  remark: text(500, '备注'),
})
export type VideoLog = RecordOf<typeof videoLog>

interface VideoCountReply {
  /** The shows that were watched in the period. */
  videos: Video[]
  /** What was watched in the period, even if there is no entry about it. */
  videoLogs: VideoLog[]
  /** The minutes by day. */
  timeMap: Record<string, number>
}

export const FILM = 0
/** What is usually seen at once: films, musicals and plays. */
export const isLikeFilm = ({ type }: Pick<Video, 'type'>) => [FILM, 6, 7].includes(type)

export const getRatingText = (stars: number) => ['', '很差', '较差', '一般', '推荐', '力荐'][stars]

export const tagList = (tag: string) => tag.split(/[,，]/).filter((piece) => piece.trim())

/** The percentage of the episodes that has been watched. Undefined for a show without episodes. */
export const progressPercent = ({ type, totalEpisodes, currentEpisode }: Video) =>
  MEDIA_TYPES[type].isEpisodic && totalEpisodes ? Math.min(100, round(((currentEpisode ?? 0) * 100) / totalEpisodes)) : undefined

/** An entry that is written on the same day has its time. One that is written later gets the end of its day. */
const momentOf = ({ time, createTime }: VideoLog) => (createTime.startsWith(time) ? createTime : `${time} 23:59:59`)

/** The state of a show follows from what was watched. */
export const watching: Course<Video, VideoLog> = {
  states: [WATCHING, WANTED, WATCHED],
  entryOf: (log, { type }) => ({ at: momentOf(log), place: type === FILM ? undefined : (log.episode ?? 0), isEnd: !!log.isEnd }),
  settingOf: ({ status, currentEpisode, watchDate, totalEpisodes }) => ({
    status,
    place: currentEpisode ?? 0,
    day: watchDate,
    total: totalEpisodes ?? 0,
  }),
  standing: ({ status, place, day }) => ({ status: status as Video['status'], currentEpisode: place || null, watchDate: day }),
}

/** -1 stands for all. */
interface MediaFilter {
  search: string
  status: number
  type: number
  myScore: number
  bestFirst: boolean
}

export function filterList(shows: readonly Video[], filter: MediaFilter): Video[] {
  const isFound = searchFor(filter.search)
  const fits = (wanted: number, value: number) => wanted < 0 || value === wanted
  const isOfKind = ({ status, type, myScore }: Video) =>
    fits(filter.status, status) && fits(filter.type, type) && fits(filter.myScore, myScore)
  const found = shows.filter((show) => isOfKind(show) && isFound(show.name, show.director, show.leadActor))
  return found.sort((a, b) => (filter.bestFirst ? b.myScore - a.myScore : b.createTime.localeCompare(a.createTime)))
}

export const getEstimatedDuration = ({ type, duration, totalEpisodes, currentEpisode }: Video) =>
  (duration ?? 0) * (isLikeFilm({ type }) ? 1 : totalEpisodes || currentEpisode || 1)

const NO_ENTRY = { userId: 0, createTime: '', updateTime: '', revision: 0, isEnd: 0, remark: '' } as const
/**
 * What the user has seen without writing an entry, because it was marked as watched or given a date. The minutes are estimated,
 * unless there are entries: for a film on the same day or one beside it, for a series up to its last episode.
 */
export function unwritten(show: Video, logs: readonly VideoLog[]): VideoLog[] {
  const isFilm = isLikeFilm(show)
  /** The minutes by day. */
  const seen = new Map<string, number>()
  for (const { day = '', total, from, isFromEntries } of follow(watching, show, logs).ends) {
    // If nobody knew the number of episodes of a series, it is the current one.
    const isKnown = total || !MEDIA_TYPES[show.type].isEpisodic
    const episodes = isKnown && { totalEpisodes: total > from ? total - from : total, currentEpisode: 0 }
    seen.set(day, isFromEntries && show.type !== FILM ? 0 : getEstimatedDuration({ ...show, ...episodes }))
  }
  if (show.status === WATCHED && !seen.has(show.watchDate)) seen.set(show.watchDate, 0)
  for (const { time, duration } of logs) {
    // An entry without minutes is only a thought about the film, and doesn't replace those of its day.
    if (isFilm && !duration && seen.get(time)) continue
    seen.delete(time)
    // A film that was seen in the evening is often marked as watched, or written about, on the next day.
    if (isFilm && (duration || !show.duration)) for (const by of [-1, 1]) seen.delete(addDays(time, by))
  }
  seen.delete('')
  const episode = isFilm ? 0 : show.currentEpisode || show.totalEpisodes || 0
  return [...seen].map(([time, duration]) => ({ ...NO_ENTRY, id: -show.id, videoId: show.id, time, episode, duration }))
}

export interface Viewing {
  id: string
  show: Video
  time: string
  /** When the entry was written, such as "21:30". "" if there is no entry. */
  watchTime: string
  episode: number
  minutes: number
}

export function viewingsOf({ videos, videoLogs }: VideoCountReply): Viewing[] {
  const shows = new Map(videos.map((show) => [show.id, show]))
  return videoLogs.map((log) => ({
    id: `${log.id} ${log.time}`,
    show: shows.get(log.videoId)!,
    time: log.time,
    watchTime: log.createTime.slice(11, 16),
    episode: log.episode ?? 0,
    minutes: log.duration ?? 0,
  }))
}

export const minutesOf = (viewings: readonly Viewing[]) => sum(viewings.map(({ minutes }) => minutes))

export function mediaStats(reply: VideoCountReply) {
  const { videos } = reply
  const viewings = viewingsOf(reply)
  const count = (fits: (show: Video) => boolean) => videos.filter(fits).length
  // The date of a show may be in another year. Then its last viewing in this one counts.
  const year = viewings[0]?.time.slice(0, 4) ?? ''
  const last = new Map<Video, string>()
  for (const { show, time } of viewings) if (time > (last.get(show) ?? '')) last.set(show, time)
  const months = videos.map((show) => +(show.watchDate.startsWith(year) ? show.watchDate : last.get(show)!).slice(5, 7))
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
    monthlyTrend: Array.from({ length: 12 }, (_, i) => months.filter((month) => month === i + 1).length),
    fiveStarList: videos.filter(({ myScore }) => myScore === 5),
  }
}

declare module '../kinds' {
  interface Answers {
    appCountVideo: VideoCountReply
  }
}
