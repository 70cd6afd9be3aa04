import { useCategories } from '@/use/useCategories'

/** Adds the user's list of choices to each attribute. */
export const useAttributes = <A extends { category: string; title: string }>(attributes: readonly A[]) =>
  attributes.map((attribute) => ({
    ...attribute,
    categories: useCategories(attribute.category, { none: '请选择', title: attribute.title }),
  }))
