import { type Rule, type Shift, contentOf, cycleOf } from '@model/books/classManager'
import type { useForm } from '@/use/useForm'
import { $api } from '@/utils/api'

export type RuleForm = Pick<Rule, 'name' | 'remark' | 'content'>
export const shownOf = (rule?: Rule): RuleForm => ({ name: rule?.name ?? '', remark: rule?.remark ?? '', content: rule?.content ?? '' })

/** How the sheet and the editor check and save a rule. */
export function ruleSave(form: RuleForm, shifts: readonly Shift[], saveForm: ReturnType<typeof useForm<RuleForm>>['saveForm']) {
  const contentNow = () => contentOf(cycleOf(form.content, shifts))
  return {
    checks: [!form.name.trim() && '请输入规则名称', !contentNow() && '请添加班次序列'],
    send: () => saveForm($api.updateWorkRule, () => ({ content: contentNow() })),
  }
}
