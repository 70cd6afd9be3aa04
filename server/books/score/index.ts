import type { Book } from '../../book'
import { sql } from '../../store'
import activities from './activity'
import { prizes, tasks } from './catalogue'
import { demo } from './demo'
import { movements } from './movement'
import people from './person'
import { seats } from './seat'

export default {
  kinds: [activities, people, tasks, prizes, movements, seats],
  // If a member's account is deleted, the owner keeps the person, as if the member had left. If an owner's account is deleted, the
  // activities end for all members.
  release({ store, user }) {
    store.run(sql`UPDATE "pointsPerson" SET "shareUserId" = NULL WHERE "shareUserId" = ${user}`)
    store.run(sql`DELETE FROM "pointsSeat" WHERE "eventsId" IN (SELECT "id" FROM "pointsEvents" WHERE "userId" = ${user})`)
  },
  demo,
  manual: `<p>一张全家的奖惩表：做到了加分，没做到减分，攒下的积分可以兑换奖品。</p>
<ol><li>创建一个活动，在“活动管理”里添加人员，勾选任务和奖品。</li><li>回到首页，点一周里的格子：√ 加分，× 减分，○ 清空。左右滑动换一周，点顶部的名字换一个人。</li><li>在右上角的“个人中心”兑换物品，查看得分和兑换记录。</li></ol>
<p>想让家人用自己的手机查看，点活动的“邀请”复制识别码，对方在“加入活动”里粘贴即可。加入的人只能看到自己的积分并为自己兑换，打分只有创建者可以。退出后积分仍然保留，再次加入时接着用。</p>
<p>长按活动、人员、任务或奖品可以编辑、删除。删除任务或奖品不影响已有的积分；删除人员或活动时，相关的积分记录一起删除；删除用识别码加入的人后，活动会换一个新的识别码。</p>`,
} satisfies Book
