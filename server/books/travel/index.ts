import type { Book } from '../../book'
import { demo } from './demo'
import { entries, packing, trips } from './trip'

export default {
  kinds: [trips, entries, packing],
  demo,
  manual: `<p>出发前排好每一天，回来后留下照片和花费，整趟旅行还能存成一张长图。</p>
<ol><li>点“开启新旅程”，填好名称、日期、出发地、目的地和人数。</li><li>在“每日计划”里选一天，点加号添加交通、景点、餐饮或住宿；点卡片可以修改，长按可以删除。</li><li>在“物品清单”里列出要带的东西，装好一件勾一件。</li><li>在“总览”里添加照片和备注，最后点“完成”，行程图片和备注才会保存。</li></ol>
<p>修改开始时间，所有安排会跟着移动；删除某一天，后面的安排会提前一天。</p>
<p>点行程卡片上的“预览”，再点右上角的图片按钮，就能保存长图。列表右上角是每年的旅行统计。</p>`,
} satisfies Book
