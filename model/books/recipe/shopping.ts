import { round } from '../../decimal'
import { groupBy } from '../../group'
import { type Portion, parseMaterialList } from './materials'
import type { Recipe } from './recipe'

type Cooked = Pick<Recipe, 'id' | 'name' | 'typeName' | 'mainMaterial'>

/** An amount with its unit. It goes from `least` to `most` if the cook may choose. */
interface Measure {
  least: number
  most: number
  unit: string
}

/** "1.5", "1/2", or a range between two of them. */
const FIGURES = /^([\d.]+(?:\/\d+)?)(?: ?[-－—~～到至] ?([\d.]+(?:\/\d+)?))?/
const IN_WORDS = /^([半一两二三四五六七八九十])([个只根片块瓣颗粒条棵把张勺匙杯碗盒袋包斤])$/
/** There is more than a unit after the number: "1：2", "1斤半", "2个约200g". */
const FURTHER_NUMBER = /[\d半]/

const PARTS = { '½': 1 / 2, '⅓': 1 / 3, '⅔': 2 / 3, '¼': 1 / 4, '¾': 3 / 4, '⅛': 1 / 8 }
/** Uses plain digits: "２个" becomes "2个", and "1½勺" becomes "1.5勺". */
const inFigures = (amount: string) =>
  amount
    .replace(/[！-～]/g, (wide) => wide.normalize('NFKC'))
    .replace(/(\d*)([½⅓⅔¼¾⅛])/g, (_, whole: string, part: keyof typeof PARTS) => String(Number(whole) + PARTS[part]))

function numberOf(figures: string): number {
  const [above, below = 1] = figures.split('/').map(Number.parseFloat)
  return above! / below
}

/** "150g" is 150 "g", "1-2个" is one or two, and "半勺" is half a spoon. "适量" can't be measured. */
function measure(typed: string): Measure | undefined {
  const amount = inFigures(typed)
  const [, word, counted] = IN_WORDS.exec(amount) ?? []
  if (word) {
    const number = '一二三四五六七八九十'.indexOf(word.replace('两', '二')) + 1 || 0.5
    return { least: number, most: number, unit: counted! }
  }
  const [figures = '', from = '', to = from] = FIGURES.exec(amount) ?? []
  const [least, most, unit] = [numberOf(from), numberOf(to), amount.slice(figures.length)]
  return Number.isFinite(least + most) && !FURTHER_NUMBER.test(unit) ? { least, most, unit } : undefined
}

const written = ({ least, most, unit }: Measure) => [...new Set([least, most].map((end) => round(end, 4)))].join('-') + unit
/** A number in front of such an amount would be read as a part of it. */
const holdsNumber = (amount: string) => /\d|^[半一两二三四五六七八九十]/.test(amount)
const times = (amount: string, count: number) => (count > 1 ? `${amount}×${count}` : amount)

/** Adds up the amounts by unit: "150g+1个". An amount that can't be measured is counted: "2适量", "1斤半×2". */
export function formatAmount(amounts: readonly string[]): string {
  const sums = new Map<string, Measure>()
  for (const amount of amounts.filter(Boolean)) {
    const measured = measure(amount)
    const unit = measured ? measured.unit.toLowerCase() || '个' : amount
    const { least, most } = measured ?? { least: 1, most: 1 }
    const sum = sums.get(unit) ?? { least: 0, most: 0 }
    sums.set(unit, { least: sum.least + least, most: sum.most + most, unit })
  }
  const isWhole = (unit: string) => holdsNumber(unit) && amounts.includes(unit)
  return [...sums.values()].map((total) => (isWhole(total.unit) ? times(total.unit, total.least) : written(total))).join('+')
}

function calculateTotalWeight(single: string, count: number): string {
  const measured = measure(single)
  if (measured) return written({ ...measured, least: measured.least * count, most: measured.most * count })
  return holdsNumber(single) ? times(single, count) : single
}

/** Each recipe that needs the ingredient, once, with the amount for all its dishes. */
function recipesOf(needs: readonly (Portion & { recipe: Cooked })[]) {
  const byRecipe = [...groupBy(needs, ({ recipe }) => recipe.id)].sort(([a], [b]) => a - b)
  return byRecipe.map(([id, own]) => {
    const single = own.find(({ weight }) => weight)?.weight ?? ''
    return { id, name: own[0]!.recipe.name, weight: calculateTotalWeight(single, own.length) }
  })
}

/** What to buy for these dishes. Each ingredient appears once in the recipe's category, with the recipes that need it. */
export function shoppingList(dishes: readonly { recipe: Cooked | null }[]) {
  const recipes = dishes.flatMap(({ recipe }) => recipe ?? [])
  const categories = [...groupBy(recipes, ({ typeName }) => typeName || '未分类')].map(([typeName, recipes]) => {
    const needs = recipes.flatMap((recipe) => parseMaterialList(recipe.mainMaterial).map((portion) => ({ ...portion, recipe })))
    const items = [...groupBy(needs, ({ content }) => content)].map(([name, needs]) => ({
      name,
      amount: formatAmount(needs.map(({ weight }) => weight)),
      recipes: recipesOf(needs),
    }))
    return { typeName, items }
  })
  return categories.filter(({ items }) => items.length)
}
