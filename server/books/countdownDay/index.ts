import type { Book } from '../../book'
import { demo } from './demo'
import event from './event'
import eventRecord from './eventRecord'

export default {
  kinds: [event, eventRecord],
  demo,
  manual: `<p>记下生日、纪念日和期待的日子，看看还有几天，或者已经过去多久。</p>
<ol><li>点右下角的加号，写下名称，选择公历或农历日期，再选择是否重复。</li><li>点列表里的一天，可以换背景、写记录、分享或归档。归档后，应用和订阅的日历不再提醒这一天，恢复后照常提醒。</li><li>点右上角的铃铛，设置几点提醒、提前几天，对所有纪念日生效。</li></ol>
<p>没有这一天的月份或年份会跳过，比如 31 号、2 月 29 日、闰月和农历三十。想每年都过闰月的生日，请选同名的普通月份。</p>
<p>每年重复的农历日子一次排好今后十年的提醒，再保存一次就会顺延。</p>`,
} satisfies Book
