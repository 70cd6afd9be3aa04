import { sum } from '../../decimal'

/** What was recognised in a photo of food. */
export interface Recognition {
  foods: { name: string; portion: string; calories: number }[]
  /** Null if no figure was found. */
  totalCalories: number | null
  summary: string
  /** From 0 to 1. */
  confidence: number
}

type Values = Record<string, unknown>
const valuesOf = (value: unknown) => (typeof value === 'object' && value ? value : {}) as Values
const textOf = (value: unknown) => (typeof value === 'string' || typeof value === 'number' ? String(value) : '')

/** Accepts a number that isn't negative, or its text. */
export function amountOf(value: unknown): number | undefined {
  const text = textOf(value).trim()
  return text && Number.isFinite(+text) && +text >= 0 ? +text : undefined
}

const CALORIE_NAMES = ['totalCalories', 'totalCalorie', 'heat', 'calorie', 'calories', 'kcal']
const BEHIND_WORD = /(?:热量|卡路里|calories?|kcal)\D{0,12}(\d+(?:\.\d+)?)/i
const BEFORE_UNIT = /(?:^|\D)(\d+(?:\.\d+)?)\s*(?:kcal|千卡|大卡)/i

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** The first figure in a reply whose form isn't known. The `confidence` is ignored. */
function extractCalories(value: unknown, depth = 0): number | undefined {
  if (depth > 6 || value === undefined || value === null) return undefined
  if (typeof value === 'number') return amountOf(value)
  if (typeof value === 'string')
    return extractCalories(parsed(value), depth + 1) ?? amountOf((BEHIND_WORD.exec(value) ?? BEFORE_UNIT.exec(value))?.[1])
  const values = valuesOf(value)
  for (const name of new Set([...CALORIE_NAMES, ...Object.keys(values)])) {
    if (name === 'confidence') continue
    const found = (CALORIE_NAMES.includes(name) ? amountOf(values[name]) : undefined) ?? extractCalories(values[name], depth + 1)
    if (found !== undefined) return found
  }
}

/** Turns any reply of the model into the same form. */
export function normalizeRecognitionResult(data: unknown): Recognition {
  const values = valuesOf(data)
  const foods = (Array.isArray(values.foods) ? values.foods : []).map((food) => {
    const { name, portion, calories } = valuesOf(food)
    return { name: textOf(name) || '未知食物', portion: textOf(portion), calories: amountOf(calories) ?? 0 }
  })
  const total = foods.length ? sum(foods.map(({ calories }) => calories)) : extractCalories(values)
  return {
    foods,
    totalCalories: amountOf(values.totalCalories) ?? total ?? null,
    summary: textOf(values.summary),
    confidence: amountOf(values.confidence) ?? 0,
  }
}

declare module '../../kinds' {
  interface Answers {
    discernMeals: Recognition
  }
}
