import { type GameKind, type ListName, type Records, type Row, type Shelf, progressText, storedRow } from '../../../model/books/game'
import { type PhoneDemo, under } from '../../demo/phone'

const OTOME = ['月下长安', '星屑学园', '雾都事件簿', '樱色协奏曲', '白夜花嫁', '蔷薇与怀表', '海风来信']
const MOBILE = ['云海旅人', '时之绘卷', '夏夜侦探社']
const CAST = [
  { name: '沈砚', cv: '林一舟', attributes: ['温柔', '年上'], loveLevel: '本命' },
  { name: '顾星河', cv: '苏晚', attributes: ['傲娇'], loveLevel: '超喜欢' },
  { name: '陆知白', cv: '江屿', attributes: ['腹黑', '毒舌'], loveLevel: '喜欢' },
]
const MOMENTS = [
  { type: 'heart', mood: 'excited', content: '雨里把伞递过来的那一段，来回看了三遍。' },
  { type: 'note', mood: 'calm', content: '第三章的选项先存个档，回头再试另一边。' },
  { type: 'cry', mood: 'touched', content: '原来那封信他一直留着。' },
  { type: 'cg', mood: 'happy', content: '拿到了烟火大会的那一张。' },
]
/** How many days an otome game is played, and how many days apart mobile games are started. */
const [OTOME_DAYS, MOBILE_DAYS] = [10, 90]

/** When all titles are used up, they come again as sequels. */
const titleOf = (titles: string[], i: number) =>
  titles[i % titles.length]! + (i < titles.length ? '' : ` ${Math.floor(i / titles.length) + 1}`)

export const phoneDemo: PhoneDemo = ({ day, days }) => {
  const shelves: Record<GameKind, Shelf> = { otome: {}, mobile: {} }
  function add<L extends ListName>(kind: GameKind, list: L, ago: number, fields: Partial<Records[L]>) {
    const rows: Row[] = (shelves[kind][list] ??= [])
    const id = `${kind}_${list}_${rows.length}`
    rows.push(storedRow(kind, list, { ...fields, id, createTime: Date.parse(day(ago)) }))
    return id
  }

  for (let i = 0; i * OTOME_DAYS < days; i++) {
    const [begun, ended] = [(i + 1) * OTOME_DAYS - 1, i * OTOME_DAYS]
    const gameId = add('otome', 'games', begun, {
      name: titleOf(OTOME, i),
      price: 198 + 50 * (i % 4),
      version: i % 2 ? '日版' : '官中',
      platforms: ['NS'],
      purchaseDate: day(begun + 5),
      startDate: day(begun),
      commonRouteDuration: 180,
      ...(i
        ? { status: '已通关', clearDate: day(ended), completion: 100, playDuration: 1500, rating: 7 + (i % 3), oneLiner: '后劲很大' }
        : { status: '在玩', completion: 60, playDuration: 900 }),
    })
    const cast = CAST.map((who, place) => {
      const route = i || !place ? { progress: '已通', routeCompletion: 100, endings: ['HE'] } : { progress: '进行中', routeCompletion: 40 }
      return add('otome', 'characters', begun, {
        ...who,
        ...route,
        gameId,
        routeOrder: place + 1,
        playDuration: 6 * route.routeCompletion - 180,
      })
    })
    for (let ago = begun; ago >= ended; ago--) {
      const [charId, charName] = [cast[ago % CAST.length], CAST[ago % CAST.length]!.name]
      add('otome', 'play_nodes', ago, { ...MOMENTS[ago % MOMENTS.length], gameId, charId, charName, date: day(ago) })
    }
  }

  for (let i = 0; i <= Math.ceil(days / MOBILE_DAYS); i++) {
    const begun = i * MOBILE_DAYS + 20
    const gameId = add('mobile', 'games', begun, {
      name: titleOf(MOBILE, i),
      status: ['在玩', '佛系'][i] ?? '弃坑',
      startDate: day(begun),
      mainProgress: progressText(4 + (i % 9), 3),
      mainCompletion: 30 + 10 * (i % 7),
      playDuration: 1200 * (1 + (i % 5)),
      totalSpent: 30 * (1 + (i % 6)),
      spendLevel: '月卡党',
      rating: 8 - (i % 3),
    })
    add('mobile', 'characters', begun, { ...CAST[i % CAST.length], gameId })
  }
  return { ...under('otome_', shelves.otome), ...under('mobile_', shelves.mobile) }
}
