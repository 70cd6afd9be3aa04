import { type Rule, type Shift, contentOf, cycleOf } from '@model/books/classManager'
import { $api } from '@/utils/api'

export type RuleForm = Pick<Rule, 'name' | 'remark' | 'content'>

/** How the sheet and the editor check and send a rule. */
export function ruleSave(id: number | undefined, form: RuleForm, shifts: readonly Shift[]) {
  const content = contentOf(cycleOf(form.content, shifts))
  return {
    checks: [!form.name.trim() && '请输入规则名称', !content && '请添加班次序列'],
    send: () => $api.updateWorkRule({ ...form, id, content }),
  }
}
