import { recipeMaterials } from '../../../model/books/recipe/materials'
import { type Recipe, recipe, recipeType } from '../../../model/books/recipe/recipe'
import type { Kinds } from '../../../model/kinds'
import type { Call, Reading } from '../../call'
import { ownedKind } from '../../ownedKind'
import { importedRows } from '../../templates'
import { WRITTEN, recipeTemplates } from './dishes'
import { materialTemplates, typeTemplates } from './templates'

export const types = ownedKind(recipeType, {
  sorted: true,
  hidden: true,
  handlers: {
    appTemplateList: () => typeTemplates,
    appBatchUpdate: (call, kind) => importedRows(call).map((row) => kind.insert(call, row)),
  },
})

/** Lists show the newest first. So an import is written from its end, to appear in the order in which it was sent. */
const lastFirst = (call: Call) => [...importedRows(call)].reverse()

export const materials = ownedKind(recipeMaterials, {
  handlers: {
    appTemplateList: () => materialTemplates,
    appBatchUpdate: (call, kind) => lastFirst(call).map((row) => kind.insert(call, row)),
  },
})

export function withTypeNames(rows: Kinds['recipe'][], call: Reading): Recipe[] {
  const names = types.rowNames(call)
  return rows.map((row) => ({ ...row, typeName: names.get(row.type) ?? '' }))
}

export const recipes = ownedKind(recipe, {
  hidden: true,
  view: withTypeNames,
  handlers: {
    appTemplateList: () =>
      recipeTemplates.map(({ id, seq, name, remark, coverImage }) => ({
        id,
        seq,
        name,
        remark,
        icon: coverImage,
        status: 0,
        createTime: WRITTEN,
      })),
    /** A ready-made dish goes into the category that it names. If the user doesn't have that category, it is created. */
    appBatchUpdate(call, kind) {
      const typeIds = new Map(types.rows(call).map(({ id, name }) => [name, id]))
      const dishes = importedRows(call).map((row) => {
        const template = recipeTemplates.find(({ name, seq }) => name === row.name && seq === Number(row.seq))
        const type = typeTemplates.find(({ name }) => name === template?.typeName)
        if (type && !typeIds.has(type.name)) typeIds.set(type.name, types.insert(call, { ...type }))
        return { ...template, type: typeIds.get(type?.name ?? ''), ...row }
      })
      return dishes.toReversed().map((dish) => kind.insert(call, dish))
    },
  },
})
