import { watching } from '../../../model/books/media'
import type { Book } from '../../book'
import { fillFacts } from '../../progress'
import { demo } from './demo'
import video from './video'
import videoLog from './videoLog'

export default {
  kinds: [video, videoLog],
  migrations: { 'video.facts': fillFacts(watching, 'video', 'videoLog', 'videoId') },
  demo,
  manual: `<p>看过的电影、在追的剧、想听的播客，都记在这里。</p>
<ol><li>点右下角的加号，选类型、写名称，可以配上海报和评分。</li><li>每看一次，在详情页点“记录”：集数和状态会跟着更新。</li><li>右上角可以切换列表和海报墙，查看观影日历和统计。</li></ol>
<p>标为“已看”而没有观看日志的作品，按时长和集数估算观看时间。</p>`,
} satisfies Book
