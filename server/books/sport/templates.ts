import { CATEGORIES, COLOURS, type Measure, type SportTemplate } from '../../../model/books/sport/types'
import { numberTemplates } from '../../templates'

const [BLUE, GREEN, AMBER, RED, VIOLET, CYAN, ORANGE, SLATE] = COLOURS
const PACED: Measure[] = ['duration', 'distance', 'pace', 'heartRate']
const PULSE: Measure[] = ['duration', 'heartRate']
const BODY: Measure[] = ['duration', 'count', 'sets']
const LOADED: Measure[] = ['duration', 'count', 'sets', 'weight']

/** In the order of the categories. */
const GROUPS: [name: string, icon: string, colour: string, unit: string, fields: Measure[]][][] = [
  [
    ['跑步', '🏃', BLUE, '公里', PACED],
    ['健走', '🚶', GREEN, '公里', PACED],
    ['骑行', '🚴', ORANGE, '公里', ['duration', 'distance', 'heartRate']],
    ['游泳', '🏊', CYAN, '公里', ['duration', 'distance']],
    ['跳绳', '🤾', RED, '次', ['duration', 'heartRate', 'count', 'sets']],
    ['登山徒步', '🥾', AMBER, '公里', ['duration', 'distance', 'heartRate']],
    ['划船机', '🚣', SLATE, '公里', ['duration', 'distance', 'heartRate']],
    ['动感单车', '🚴', RED, '分钟', ['duration', 'distance', 'heartRate']],
    ['健身操', '🤸', VIOLET, '分钟', PULSE],
    ['舞蹈', '💃', AMBER, '分钟', PULSE],
  ],
  [
    ['器械训练', '🏋️', SLATE, '组', LOADED],
    ['哑铃训练', '💪', VIOLET, '组', LOADED],
    ['深蹲', '🏋️', ORANGE, '次', LOADED],
    ['俯卧撑', '💪', RED, '次', BODY],
    ['引体向上', '🧗', BLUE, '次', BODY],
    ['卷腹', '🤸', AMBER, '次', BODY],
    ['平板支撑', '💪', CYAN, '分钟', ['duration', 'sets']],
  ],
  [
    ['羽毛球', '🏸', CYAN, '分钟', PULSE],
    ['乒乓球', '🏓', RED, '分钟', PULSE],
    ['篮球', '🏀', ORANGE, '分钟', PULSE],
    ['足球', '⚽', GREEN, '分钟', ['duration', 'distance', 'heartRate']],
    ['网球', '🎾', AMBER, '分钟', PULSE],
    ['排球', '🏐', BLUE, '分钟', PULSE],
  ],
  [
    ['太极拳', '🥋', SLATE, '分钟', ['duration']],
    ['八段锦', '🧘', AMBER, '次', ['duration', 'count']],
    ['五禽戏', '🤸', GREEN, '次', ['duration', 'count']],
    ['武术', '🥋', RED, '分钟', PULSE],
  ],
  [
    ['瑜伽', '🧘', VIOLET, '分钟', ['duration']],
    ['普拉提', '🤸', CYAN, '分钟', ['duration', 'sets']],
    ['全身拉伸', '🤸', GREEN, '分钟', ['duration']],
    ['肩颈放松', '🧘', BLUE, '分钟', ['duration', 'sets']],
  ],
  [
    ['拳击', '🥊', RED, '分钟', ['duration', 'heartRate', 'sets']],
    ['攀岩', '🧗', ORANGE, '分钟', ['duration', 'count']],
    ['滑雪', '⛷️', CYAN, '公里', ['duration', 'distance']],
    ['飞盘', '🥏', VIOLET, '分钟', PULSE],
  ],
]

/** An import copies the template, so no record stores its id. */
export const templates: SportTemplate[] = numberTemplates(
  GROUPS.flatMap((group, i) =>
    group.map(([name, icon, colour, unit, fields]) => ({
      type: (i + 1) as SportTemplate['type'],
      name,
      icon,
      colour,
      config: JSON.stringify({ fields, category: CATEGORIES[i]!.key, unit }),
    })),
  ),
)
