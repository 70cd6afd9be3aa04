import { afterAll, expect, test } from 'vitest'
import { parseMaterialList } from '../../../model/books/recipe/materials'
import { GONE } from '../../../model/refusal'
import type { OperationName } from '../../../model/operations'
import { openTestHouse } from '../../testHouse'
import { recipeTemplates } from './dishes'
import { materialTemplates, typeTemplates } from './templates'

const t = await openTestHouse()
afterAll(() => t.close())

function user() {
  const { token } = t.account()
  return async (name: OperationName, data: object = {}) => {
    const reply = await t.call(name, data, { token })
    return reply.code === 200 ? reply.data : reply.msg
  }
}

test('the ready-made recipes use ready-made categories and ingredients, and their amounts can be added up', () => {
  const names = materialTemplates.map(({ content }) => content)
  expect(new Set(names).size).toBe(names.length)
  for (const { typeName, mainMaterial } of recipeTemplates) {
    expect(typeTemplates.map(({ name }) => name)).toContain(typeName)
    for (const { content, weight } of parseMaterialList(mainMaterial)) {
      expect(names).toContain(content)
      expect(weight).toMatch(/^([\d.]+|半)\D+$/)
    }
  }
})

test('an import adds complete recipes and missing categories, or nothing at all', async () => {
  const call = user()
  await call('appBatchUpdateRecipeType', (await call('appTemplateListRecipeType')).slice(0, 1))
  const [eggs, , , pork] = await call('appTemplateListRecipe')
  expect(await call('appBatchUpdateRecipe', [{ name: ' ' }, eggs])).toBe('请输入菜名')
  expect(await call('appBatchUpdateRecipe', [null])).toBe('请求格式有误')
  await call('appBatchUpdateRecipe', [eggs, pork])
  const list = await call('listRecipe')
  expect(list).toMatchObject([
    {
      name: '番茄炒蛋',
      typeName: '家常菜',
      heat: 250,
      mainMaterial: expect.stringContaining('鸡蛋:3个'),
      content: expect.stringContaining('<li>'),
    },
    { name: '红烧肉', typeName: '荤菜' },
  ])
  expect((await call('listRecipeType')).map(({ name }: { name: string }) => name)).toEqual(['家常菜', '荤菜'])
  await call('deleteRecipeType', { id: list[0].type })
  expect(await call('detailsRecipe', { id: list[0].id })).toMatchObject({ type: list[0].type, typeName: '家常菜' })
})

test('a dish is planned once for a meal and appears once in the meal log, however often it is done and undone', async () => {
  const call = user()
  const recipeId = await call('updateRecipe', { name: '鱼<b>&', heat: 320.5 })
  const other = await call('updateMeals', { time: '2028-02-28 12:00:00' })
  const dish = { recipeId, time: '2028-02-29', type: 4, mealId: other }
  const id = await call('updateRecipePlan', dish)
  const logged = () => call('listMeals', { time: dish.time })

  await call('appDoneRecipePlan', { id, syncFlag: 0 })
  expect(await logged()).toEqual([])
  for (const step of ['appCancelRecipePlan', 'appDoneRecipePlan', 'appDoneRecipePlan'] as const) await call(step, { id, syncFlag: 1 })
  expect(await call('updateRecipePlan', { ...dish, status: 0 })).toBe(id)
  expect(await call('listRecipePlan', { time: dish.time })).toMatchObject([{ status: 1, syncFlag: 1, recipe: { heat: 320.5 } }])
  expect(await logged()).toMatchObject([{ type: 4, time: '2028-02-29 14:30:00', heat: 320.5, content: '鱼&lt;b&gt;&amp;' }])

  await call('appCancelRecipePlan', { id })
  expect(await call('listMeals')).toMatchObject([{ id: other }])
  await call('appDoneRecipePlan', { id, syncFlag: 1 })
  await call('deleteRecipePlan', { id })
  expect(await logged()).toHaveLength(1)

  // If the dish is planned again, it gets the same meal. That stays if the user has added something to it.
  const again = await call('updateRecipePlan', dish)
  await call('appDoneRecipePlan', { id: again, syncFlag: 1 })
  const [meal, ...others] = await logged()
  expect(others).toEqual([])
  t.at('2026-03-14 10:00:00')
  await call('updateMeals', { id: meal.id, canteenName: '家里', type: 2 })
  for (const step of ['appCancelRecipePlan', 'appDoneRecipePlan'] as const) await call(step, { id: again, syncFlag: 1 })
  expect(await logged()).toMatchObject([{ id: meal.id, canteenName: '家里' }])
  const synced = async () => (await call('listRecipePlan', { time: dish.time }))[0].syncFlag
  expect(await synced()).toBe(1)
  await call('deleteMeals', { id: meal.id })
  expect(await synced()).toBe(0)
})

test('a deleted recipe disappears from the book, but cooked dishes keep its name and figures', async () => {
  const call = user()
  const recipeId = await call('updateRecipe', { name: '鱼', heat: 320 })
  const id = await call('updateRecipePlan', { recipeId, time: '2028-02-29', type: 1 })
  await call('deleteRecipe', { id: recipeId })
  expect(await call('listRecipe')).toEqual([])
  for (const name of ['detailsRecipe', 'updateRecipe', 'deleteRecipe'] as const)
    expect(await call(name, { id: recipeId, name: '肉' }), name).toBe(GONE)
  await call('appDoneRecipePlan', { id, syncFlag: 1 })
  expect(await call('listRecipePlan', { time: '2028-02-29' })).toMatchObject([{ recipe: { name: '鱼', heat: 320, isDeleted: true } }])
  expect(await call('listMeals')).toMatchObject([{ content: '鱼', heat: 320 }])
})

test('eaten meals stay when the dish is planned again, and keep their kilocalories when the recipe is corrected', async () => {
  const call = user()
  const recipeId = await call('updateRecipe', { name: '面', heat: 400 })
  const dish = { recipeId, time: '2028-02-29', type: 1 }
  const plan = async (syncFlag: number) => {
    const id = await call('updateRecipePlan', dish)
    await call('appDoneRecipePlan', { id, syncFlag })
    return id
  }
  await call('deleteRecipePlan', { id: await plan(1) })
  const id = await plan(1)
  await call('appCancelRecipePlan', { id })
  expect(await call('listMeals')).toMatchObject([{ content: '面', heat: 400 }])

  await plan(1)
  await call('updateRecipe', { id: recipeId, heat: 250 })
  // This screen doesn't know yet that the dish is done.
  await plan(0)
  expect(await call('listRecipePlan', { time: dish.time })).toMatchObject([{ syncFlag: 1, recipe: { heat: 400 } }])
  expect(await call('listMeals')).toHaveLength(1)
  await call('appCancelRecipePlan', { id })
  expect(await call('listRecipePlan', { time: dish.time })).toMatchObject([{ syncFlag: 0, recipe: { heat: 250 } }])
})
