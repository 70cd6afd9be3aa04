import type { Demo } from '../../demo'

export async function demo({ call, day, days }: Demo) {
  await call('appBatchUpdateRecipeType', (await call('appTemplateListRecipeType', {})).slice(0, 8), days)
  await call(
    'appBatchUpdateRecipeMaterials',
    (await call('appTemplateRecipeMaterials', {})).filter((_, i) => i % 3 === 0),
    days,
  )
  await call('appBatchUpdateRecipe', await call('appTemplateListRecipe', {}), days)
  const recipes = await call('listRecipe', {})
  for (const [i, { id }] of recipes.entries()) await call('updateRecipe', { id, num: (i * 5 + 12) % 14, score: 5 - (i % 3 === 2 ? 1 : 0) })

  const breakfast = recipes.at(-1)!.id
  const dish = (n: number) => recipes[(n + 64) % (recipes.length - 1)]!.id
  for (let ago = days; ago >= -3; ago--) {
    if (ago % 7 === 4) continue
    const meals = [
      [0, breakfast],
      [1, dish(ago)],
      [1, dish(ago + 10)],
      [2, dish(ago + 7)],
    ] as const
    for (const [type, recipeId] of meals.slice(ago % 3 ? 1 : 0)) {
      const id = await call('updateRecipePlan', { recipeId, type, time: day(ago) }, Math.max(ago, 0))
      if (ago > 0 || (!ago && !type)) await call('appDoneRecipePlan', { id, syncFlag: 0 }, ago)
    }
  }
  const { id } = (await call('listRecipePlan', { time: day(0) })).at(-1)!
  await call('appDoneRecipePlan', { id, syncFlag: 1 })
  await call('appCancelRecipePlan', { id })
}
