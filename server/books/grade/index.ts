import { gradePerson, totalOf } from '../../../model/books/grade'
import type { Book } from '../../book'
import type { Demo } from '../../demo'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import grade from './grade'

const SUBJECTS = Object.entries({ 语文: 82, 数学: 88, 英语: 76, 物理: 68, 化学: 57 })
const EXAMS = ['期末考试', '第二次月考', '期中考试', '第一次月考']

async function demo({ call, day, days }: Demo) {
  const known = await call('listTypeCommonList', { category: '803' })
  const subjects = []
  for (const [name, usual] of SUBJECTS)
    subjects.push({
      name,
      usual,
      id: known.find((row) => row.name === name)?.id ?? (await call('updateTypeCommon', { name, category: '803' })),
    })

  const child = await call('updateGradePerson', { name: '小雨' }, days)
  let id = 0
  for (const personId of [0, child])
    for (let n = 0; n < days / 8; n++) {
      const rows = subjects
        .slice(0, personId ? 3 : 5)
        .map(({ id, name, usual }, i) => ({ id, name, grade: String(usual + (((n + 2) * (i + 4) * 5) % 23) / 2), image: '' }))
      const exam = { personId, name: EXAMS[n % 4], time: day(2 + n * 8), remark: n ? '' : '计算题要再细心一些' }
      id = await call('updateGrade', { ...exam, subjects: JSON.stringify(rows), score: totalOf(rows) })
    }
  await call('deleteGrade', { id: await call('updateGrade', { name: '随堂测验' }) })
  await call('deleteGradePerson', { id: await call('updateGradePerson', { name: '小晴' }) })

  await call('listGradePerson', {})
  await call('listGrade', { personId: child })
  await call('detailGrade', { id })
}

export default {
  kinds: [ownedKind(gradePerson, { order: sql`"id"` }), grade],
  demo,
  manual: `<p>记下自己和家人每次考试的各科成绩，看看强项、弱项和变化。</p>
<ol><li>点右下角的加号，填写考试名称，再逐科添加成绩，也可以拍下试卷。科目和学习计划共用。</li><li>点一次考试，查看雷达图和成绩分析。</li><li>点右上角的人像添加家人，再点顶部的名字切换。</li><li>点右上角的图表，按年份查看每一科的趋势。</li></ol>
<p>删除一位成员，会同时删除这位成员的所有成绩。</p>`,
} satisfies Book
