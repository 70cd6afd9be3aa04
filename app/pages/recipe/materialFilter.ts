import { MATERIAL_GROUPS, type MaterialTemplate } from '@model/books/recipe/materials'
import { searchFor } from '@model/search'
import { reactive } from 'vue'

export const groupChoices = MATERIAL_GROUPS.map((text, i) => ({ value: i + 1, text: text as string }))

export const groupName = ({ category }: MaterialTemplate) => MATERIAL_GROUPS[category - 1]

/** The search and the chosen group for a list of ingredients. The group 0 stands for all. */
export function useMaterialFilter() {
  const filter = reactive({
    keyword: '',
    category: 0,
    passes: ({ content, category }: MaterialTemplate): boolean =>
      (!filter.category || category === filter.category) && searchFor(filter.keyword)(content),
  })
  return filter
}
