import { type RecordOf, code, flag, recordKind, required, text, worded } from '../../fields'

/** The groups of ingredients. A group's code is its position, starting at 1. */
export const MATERIAL_GROUPS = ['蔬菜', '肉类', '海鲜', '禽蛋', '豆制品', '主食', '调味料', '其他'] as const

export const recipeMaterials = recordKind('recipeMaterials', {
  content: required(text(20, '主材名称'), '请输入主材名称'),
  category: worded(code([1, 2, 3, 4, 5, 6, 7, 8], '分类'), ['', ...MATERIAL_GROUPS]),
  remark: text(50, '备注'),
  /** 1 means that it isn't used any more. */
  status: flag('状态', ['已启用', '已停用']),
})
export type Material = RecordOf<typeof recipeMaterials>
export type MaterialTemplate = Pick<Material, 'id' | 'content' | 'category' | 'remark' | 'status'>

/** Rows with the same key are the same ingredient. */
export const getMaterialKey = ({ category, content }: Pick<Material, 'category' | 'content'>) =>
  `${category}__${content.trim().toLowerCase()}`

/** An ingredient of a recipe, with the amount as the user has typed it. */
export interface Portion {
  content: string
  weight: string
}

/** Replaces the two characters that separate a recipe's ingredients with their wide forms. */
export const widened = (typed: string) => typed.replaceAll(':', '：').replaceAll('|', '｜')

/** "番茄:2个|盐:" */
export const buildMainMaterial = (portions: readonly Portion[]) =>
  portions.map(({ content, weight }) => `${widened(content)}:${widened(weight)}`).join('|')

/** For the editor, which keeps blanks. */
export const parseMainMaterial = (mainMaterial: string): Portion[] =>
  mainMaterial.split('|').flatMap((entry) => {
    const [content, weight = ''] = entry.split(':')
    return content ? [{ content, weight }] : []
  })

/** For lists and sums. */
export const parseMaterialList = (mainMaterial: string): Portion[] =>
  parseMainMaterial(mainMaterial)
    .map(({ content, weight }) => ({ content: content.trim(), weight: weight.trim() }))
    .filter(({ content }) => content)

declare module '../../kinds' {
  interface Requests {
    appBatchUpdateRecipeMaterials: readonly Save<'recipeMaterials'>[]
  }
  interface Answers {
    appTemplateRecipeMaterials: MaterialTemplate[]
  }
}
