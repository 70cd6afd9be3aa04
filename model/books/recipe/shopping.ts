import { round } from '../../decimal'
import { groupBy } from '../../group'
import { parseMaterialList } from './materials'
import type { Recipe } from './recipe'

type Cooked = Pick<Recipe, 'id' | 'name' | 'typeName' | 'mainMaterial'>

/** "150g" is 150 and "g"; "适量" has no number. */
function measure(amount: string): { number: number; unit: string } | undefined {
  const digits = /^[\d.]+/.exec(amount)?.[0] ?? ''
  const number = Number.parseFloat(digits)
  return Number.isNaN(number) ? undefined : { number, unit: amount.slice(digits.length) }
}

/** Sums by unit: "150g+1个". An amount without a number counts as one of itself. */
export function formatAmount(amounts: readonly string[]): string {
  const sums = new Map<string, number>()
  for (const amount of amounts.filter(Boolean)) {
    const measured = measure(amount)
    const unit = measured ? measured.unit.toLowerCase() || '个' : amount
    sums.set(unit, (sums.get(unit) ?? 0) + (measured?.number ?? 1))
  }
  return [...sums].map(([unit, total]) => `${round(total, 4)}${unit}`).join('+')
}

function calculateTotalWeight(single: string, count: number): string {
  const measured = measure(single)
  return measured ? `${round(measured.number * count, 4)}${measured.unit}` : single
}

/** What to buy for these dishes: by the recipes' categories each ingredient once, and under it the recipes that need it. */
export function shoppingList(dishes: readonly { recipe: Cooked | null }[]) {
  const recipes = dishes.flatMap(({ recipe }) => recipe ?? [])
  return [...groupBy(recipes, ({ typeName }) => typeName || '未分类')]
    .map(([typeName, recipes]) => {
      const needs = recipes.flatMap((recipe) => parseMaterialList(recipe.mainMaterial).map((portion) => ({ ...portion, recipe })))
      const items = [...groupBy(needs, ({ content }) => content)].map(([name, needs]) => ({
        name,
        amount: formatAmount(needs.map(({ weight }) => weight)),
        recipes: [...groupBy(needs, ({ recipe }) => recipe.id)]
          .sort(([a], [b]) => a - b)
          .map(([id, own]) => ({
            id,
            name: own[0]!.recipe.name,
            weight: calculateTotalWeight(own.find(({ weight }) => weight)?.weight ?? '', own.length),
          })),
      }))
      return { typeName, items }
    })
    .filter(({ items }) => items.length)
}
