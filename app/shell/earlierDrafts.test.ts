import { expect, test } from 'vitest'
import { todaysDays, todaysForm } from './earlierDrafts'

test('an unsent text of the previous version keeps its name, its record, and what was changed in it', () => {
  const about = { writingId: 'w', requestId: 'r', updatedAt: 5 }
  expect(todaysForm('memo_draft_7_12', { ...about, title: '旧', content: '新', id: 12, changed: ['content'], base: '900' })).toEqual({
    key: 'draft_7_r',
    draft: {
      place: 'memo 12',
      visit: '',
      updatedAt: 5,
      state: {
        form: { title: '旧', content: '新' },
        filled: { title: '旧', content: null },
        record: { title: '旧', id: 12, revision: 900 },
        requestId: 'r',
        sent: [],
      },
    },
  })
  const fresh = todaysForm('diary_draft_new_7_w', { ...about, content: '新', isFinished: true })
  expect(fresh?.draft).toMatchObject({ place: 'diary 0', isFinished: true, state: { record: undefined } })
  expect(todaysForm('diary_draft_7_3', { ...about, dropped: true })).toBeUndefined()
})

test('the same is true for days that were entered without a connection', () => {
  const [cycle] = todaysDays('cycle_unsent_7', { '2026-05-04': { pain: 2, remark: '新', was: { remark: '旧' } } })
  expect(cycle!.draft).toMatchObject({
    place: 'menstrualRecords 2026-05-04',
    isFinished: true,
    state: { form: { time: '2026-05-04', pain: 2, remark: '新' }, filled: { time: '2026-05-04', pain: null, remark: '旧' } },
  })
  const [study] = todaysDays('study_unsent_7', [{ planId: 3, time: '2026-05-04', achieve: '新', was: { achieve: '' } }])
  expect(study!.draft).toMatchObject({ place: 'planLog 3/2026-05-04', state: { filled: { planId: 3, achieve: '' } } })
})
