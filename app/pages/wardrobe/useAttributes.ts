import { useCategories } from '@/use/useCategories'

/** Gives each attribute the user's list to choose from. */
export const useAttributes = <A extends { category: string; title: string }>(attributes: readonly A[]) =>
  attributes.map((attribute) => ({
    ...attribute,
    categories: useCategories(attribute.category, { none: '请选择', title: attribute.title }),
  }))
