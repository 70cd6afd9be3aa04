import type { Book } from '../../book'
import { sql } from '../../store'
import { demo } from './demo'
import { plans } from './plan'
import { materials, recipes, types } from './recipe'

export default {
  kinds: [types, materials, recipes, plans],
  demo,
  migrations: {
    // If a meal is older than its dish in the plan, it was there before.
    'recipePlan.heat'(store) {
      store.run(sql`UPDATE "recipePlan" SET "isOwnMeal" = EXISTS
        (SELECT 1 FROM "meals" WHERE "id" = "recipePlan"."mealId" AND "createTime" >= "recipePlan"."createTime")`)
      store.run(sql`UPDATE "recipePlan" SET "heat" = (SELECT "heat" FROM "recipe" WHERE "id" = "recipeId") WHERE "status" = 1`)
    },
  },
  manual: `<p>收好拿手菜，排好一周吃什么，再照着清单去买菜。</p>
<ol><li>在“菜谱”里点加号写一道菜，或点右上角导入现成的家常菜。导入的菜会自动归类；分类和主材也都有模板。</li><li>点“添加计划”，选好日期，在某一餐点“添加”并勾选菜谱。右上角的“周”可以一次看七天。</li><li>“今日采购”把当天所有菜的主材按单位加在一起，也可以换一天看。</li><li>做完点菜后面的圆圈。打开“同步三餐”，这道菜会记进记三餐；撤销完成时，那条记录也一起删除；你补充过的会留下。</li></ol>
<p>用量写成 200g、1-2个、1/2勺或半根，都能相加；“适量”只计次数。没有秤时，一汤匙油或酱油约 15ml，一平茶匙盐约 5g。</p>`,
} satisfies Book
