/*
 * Checks the text that asks the user which of two conflicting values to keep. Each row gives a
 * record kind, the values here and there, and the exact words expected. The names in the clash are
 * taken from the keys of the first object, so both objects of a row must name the same fields. The
 * real record kinds supply the labels and choices, and only the lookup of category names is
 * replaced.
 */
import { bill } from '@model/books/bill/bill'
import { memberAccount } from '@model/books/card'
import { drinkClass } from '@model/books/drink'
import { grade } from '@model/books/grade'
import { habit } from '@model/books/habit'
import { recipe } from '@model/books/recipe/recipe'
import { subject } from '@model/books/studyPlan'
import type { RecordKind } from '@model/fields'
import { expect, test, vi } from 'vitest'
import { clashWords } from './clashWords'

/**
 * The index is the category id. An id of 0 counts as no category and is shown as 空 without a
 * lookup, while id 9 gives undefined, so the sentence falls back to the one without values.
 */
const NAMES = ['', '早餐', '交通']
vi.mock('@/utils/api', () => ({ nameOf: async (_: string, id: number) => NAMES[id] }))

/**
 * Forty letters, more than the 24 that `quoted` shows. The other text differs only at index 40, so
 * both quotes begin at 40 - 12 = 28, after an ellipsis.
 */
const long = '一二三四五六七八九十'.repeat(4)
const mark = (name: string, grade: number) => ({ id: 1, name, grade: String(grade) })
/**
 * Both fields take part in the clash, yet the row expects a single line, because the rule reads as
 * one value.
 */
const weekly = (repeatTime: string) => ({ repeatType: 0, repeatTime })

test.each<[what: string, kind: RecordKind, here: object, there: object, words: string]>([
  ['a text', habit, { name: 'vpn' }, { name: '跑步' }, '习惯名称：这里“vpn”，那边“跑步”'],
  ['a cleared amount', bill, { amount: '30' }, { amount: null }, '金额：这里“30”，那边空'],
  [
    'a long text',
    habit,
    { remark: long },
    { remark: `${long}。` },
    '激励语：这里“…九十一二三四五六七八九十”，那边“…九十一二三四五六七八九十。”',
  ],
  ['a rich text', recipe, { content: '<p>切&amp;炒</p>' }, { content: '' }, '制作步骤：这里“切&炒”，那边空'],
  ['a choice', memberAccount, { paymentCycle: 0 }, { paymentCycle: 2 }, '付费周期：这里“月”，那边“年”'],
  ['a switch', memberAccount, { autoRenew: 0 }, { autoRenew: 1 }, '自动续费：这里“关”，那边“开”'],
  ['a colour', habit, { background: '#7AB7EE' }, { background: '#E47176' }, '颜色：这里“蓝”，那边“红”'],
  ['a colour that is stored as the remark', subject, { remark: '#7AB7EE' }, { remark: '#E47176' }, '颜色：这里“蓝”，那边“红”'],
  ['a percentage that is stored as the remark', drinkClass, { remark: '80' }, { remark: '' }, '含水量：这里“80%”，那边“100%”'],
  ['colours with the same name', habit, { background: '#7AB7EE' }, { background: '#7AB7ED' }, '颜色也在那边改过'],
  ['a repeat rule', habit, weekly('1'), weekly('1,3'), '打卡频次：这里“每周一”，那边“每周一、三”'],
  [
    'a list',
    grade,
    { subjects: [mark('语文', 90), mark('数学', 77)] },
    { subjects: [mark('语文', 95)] },
    '科目成绩：这里“语文 90、数学 77”，那边“语文 95”',
  ],
  ['a category', bill, { type: 0, itemId: 1 }, { type: 0, itemId: 2 }, '分类：这里“早餐”，那边“交通”'],
  ['a category that no longer has a name', bill, { itemId: 1 }, { itemId: 9 }, '分类也在那边改过'],
  [
    'a value of several fields',
    bill,
    { type: 0, itemId: 1 },
    { type: 1, itemId: 0 },
    '收支类型：这里“支出”，那边“收入”\n分类：这里“早餐”，那边空',
  ],
  ['a picture', bill, { images: '/files/a.jpg' }, { images: '/files/b.jpg' }, '图片也在那边改过'],
  ['a password', memberAccount, { accountPassword: 'a' }, { accountPassword: 'b' }, '账户密码也在那边改过'],
])('the question about %s shows both values as the form does', async (_, kind, here, there, words) => {
  expect(await clashWords(kind, { names: Object.keys(here), here: { ...here }, there: { ...there } })).toBe(words)
})
