import {
  type RecordOf,
  choice,
  decimal,
  flag,
  money,
  ranged,
  recordKind,
  required,
  rich,
  rowWords,
  text,
  whole,
  worded,
  wordless,
} from '../../fields'
import { searchFor } from '../../search'
import { MOST_HEAT, MOST_PRICE } from '../eat/meals'

/** What an imported row keeps of its template. */
const fromTemplate = { seq: whole('序号'), colour: text(20, '颜色'), icon: text(200, '图标') }

export const recipeType = recordKind('recipeType', {
  name: required(text(20, '分类名称'), '请输入分类名称'),
  /** Tells several lists of categories apart. It is empty for the categories of recipes. */
  category: text(40, '范围'),
  remark: text(200, '备注'),
  status: flag('状态'),
  ...fromTemplate,
})

export const recipe = recordKind('recipe', {
  name: required(text(30, '菜名'), '请输入菜名'),
  /** 0 if an imported dish belongs to a category that the user doesn't have. */
  type: choice('recipeType', '分类'),
  coverImage: wordless(text(500, '封面')),
  score: ranged(whole('评分', 5), 0, 5),
  price: ranged(money('价格'), 0, MOST_PRICE),
  /** In kilocalories. */
  heat: ranged(decimal('热量'), 0, MOST_HEAT),
  /** How often it was cooked. */
  num: ranged(whole('制作次数', 0), 0, 999_999),
  /** Words, separated by blanks. */
  tag: text(100, '标签'),
  link: text(500, '参考链接'),
  content: rich(text(200_000, '制作步骤')),
  /** Use `buildMainMaterial` to write it. */
  mainMaterial: worded(text(10_000, '主材'), rowWords('content', 'weight')),
  remark: text(500, '备注'),
  /** 1 means that it isn't used any more. */
  status: flag('状态'),
  ...fromTemplate,
})
export type Recipe = RecordOf<typeof recipe> & { typeName: string }

/** A ready-made category or recipe that the user can import. */
export interface Template {
  id: number
  seq: number
  name: string
  remark: string
  status: 0 | 1
  icon?: string
  createTime?: string
}

export const parseTagList = (tag: string) => tag.split(/\s+/).filter(Boolean)

/** Whether the cover is a photo, which fills its frame. One of the app's drawings gets a coloured background instead. */
export const isPhoto = (coverImage: string) => !!coverImage && !coverImage.startsWith('/profile/icon/')

export type SortField = 'num' | 'score' | 'price' | 'heat'

/** The recipes with the keyword in their name, ingredients or tags. Recipes that are equal in the sorting keep their order. */
export function findRecipes<R extends Pick<Recipe, 'name' | 'mainMaterial' | 'tag' | SortField>>(
  recipes: readonly R[],
  keyword: string,
  { field, rising }: { field: SortField | ''; rising: boolean },
): R[] {
  const isFound = searchFor(keyword)
  const found = recipes.filter(({ name, mainMaterial, tag }) => isFound(name, mainMaterial, tag))
  if (!field) return found
  const valueOf = (recipe: R) => recipe[field] ?? 0
  return found.sort((a, b) => (rising ? valueOf(a) - valueOf(b) : valueOf(b) - valueOf(a)))
}

declare module '../../kinds' {
  interface Views {
    recipe: Recipe
  }
  interface Requests {
    appBatchUpdateRecipeType: readonly Save<'recipeType'>[]
    /** A row with the `name` and `seq` of a template gets that template's cover, figures, ingredients and steps. */
    appBatchUpdateRecipe: readonly Save<'recipe'>[]
  }
  interface Answers {
    appTemplateListRecipeType: Template[]
    appTemplateListRecipe: Template[]
  }
}
