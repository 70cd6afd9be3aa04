import { type Rule, type Shift, contentOf, cycleOf } from '@model/books/classManager'
import type { Save } from '@model/kinds'
import { $api } from '@/utils/api'

export type RuleForm = Pick<Rule, 'name' | 'remark' | 'content'>

/** How the sheet and the editor check and send a rule. `body` says what has changed. */
export function ruleSave(form: RuleForm, shifts: readonly Shift[], body: (written: Pick<Rule, 'content'>) => Save<'workRule'>) {
  const content = contentOf(cycleOf(form.content, shifts))
  return {
    checks: [!form.name.trim() && '请输入规则名称', !content && '请添加班次序列'],
    send: () => $api.updateWorkRule(body({ content })),
  }
}
