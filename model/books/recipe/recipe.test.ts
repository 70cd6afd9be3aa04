import { expect, test } from 'vitest'
import { buildMainMaterial, parseMainMaterial, parseMaterialList } from './materials'
import { findRecipes } from './recipe'
import { formatAmount, shoppingList } from './shopping'

test('no character in a name or an amount can cut it or add another ingredient', () => {
  const text = buildMainMaterial([
    { content: '糖:醋', weight: '1:2|3' },
    { content: '盐', weight: '' },
  ])
  expect(parseMainMaterial(text)).toEqual([
    { content: '糖：醋', weight: '1：2｜3' },
    { content: '盐', weight: '' },
  ])
  expect(buildMainMaterial(parseMainMaterial(text))).toBe(text)
  expect(parseMaterialList('番茄: 2个 :x|| :1|葱')).toEqual([
    { content: '番茄', weight: '2个' },
    { content: '葱', weight: '' },
  ])
})

test.each([
  [['100g', '50G', '1'], '150g+1个'],
  [['100 g', '100g'], '100 g+100g'],
  [['适量', '适量', '少许'], '2适量+1少许'],
  [['g', '100g'], '101g'],
  [['0.1kg', '0.2kg'], '0.3kg'],
  [['1-2个', '1-2个'], '2-4个'],
  [['1～2勺', '1勺', '半勺'], '2.5-3.5勺'],
  [['1/2个', '1/2个', '两个'], '3个'],
  [['1斤半', '1斤半', '1：2', '1/0个'], '1斤半×2+1：2+1/0个'],
  [['一小把', '一小把', '3两'], '一小把×2+3两'],
  [['½勺', '1½勺', '⅓个', '⅓个', '⅓个'], '2勺+1个'],
  [['２个', '１０ｇ', '2个'], '4个+10g'],
  [['.', ''], '1.'],
  [[''], ''],
])('the sum of %j is %j', (amounts, total) => expect(formatAmount(amounts)).toBe(total))

const dish = (id: number, mainMaterial: string, typeName = '家常菜') => ({ recipe: { id, name: `菜${id}`, typeName, mainMaterial } })
const lines = (dishes: Parameters<typeof shoppingList>[0]) =>
  shoppingList(dishes).map(({ typeName, items }) => [
    typeName,
    ...items.map(({ name, amount, recipes }) => `${name} ${amount} = ${recipes.map(({ name, weight }) => `${name} ${weight}`).join(', ')}`),
  ])

test('the shopping list has each ingredient once in each category, with the recipes that need it', () => {
  expect(lines([dish(7, '番茄:2个|鸡蛋:3个|盐:适量'), dish(3, '鸡蛋:2|盐:5g')])).toEqual([
    ['家常菜', '番茄 2个 = 菜7 2个', '鸡蛋 5个 = 菜3 2, 菜7 3个', '盐 1适量+5g = 菜3 5g, 菜7 适量'],
  ])
  const loose = dish(1, '蒜:2-3瓣|肉:1斤半')
  expect(lines([loose, loose])).toEqual([['家常菜', '蒜 4-6瓣 = 菜1 4-6瓣', '肉 1斤半×2 = 菜1 1斤半×2']])
  const twice = dish(1, '鸡蛋:2|盐:适量|葱', '')
  expect(lines([{ recipe: null }, dish(2, ' ', '汤'), twice, twice])).toEqual([
    ['未分类', '鸡蛋 4个 = 菜1 4', '盐 2适量 = 菜1 适量', '葱  = 菜1 '],
  ])
})

test('recipes are found by name, ingredient and tag, and equal ones keep their order in both directions', () => {
  const plain = { mainMaterial: '', tag: '', num: 0, score: 5, heat: 0 }
  const recipes = [
    { ...plain, name: '甲', price: 5, mainMaterial: 'Egg:1' },
    { ...plain, name: 'egg乙', price: null },
    { ...plain, name: '丙', price: 5, tag: 'EGG' },
    { ...plain, name: '丁', price: 9 },
  ]
  const names = (rising: boolean) => findRecipes(recipes, 'eGg', { field: 'price', rising }).map(({ name }) => name)
  expect([names(false), names(true)]).toEqual([
    ['甲', '丙', 'egg乙'],
    ['egg乙', '甲', '丙'],
  ])
})
