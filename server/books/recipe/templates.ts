import type { MaterialTemplate } from '../../../model/books/recipe/materials'
import type { Template } from '../../../model/books/recipe/recipe'
import { iconUrl } from '../../common/iconCatalogue'
import { numberTemplates } from '../../templates'

const categories = [
  ['家常菜', '天天吃也不腻的下饭菜', 'cooking'],
  ['荤菜', '猪牛羊肉和鸡鸭', 'cut-of-meat'],
  ['素菜', '时令蔬菜和豆腐', 'leafy-green'],
  ['水产', '鱼虾蟹贝', 'fish'],
  ['凉菜', '拌一拌就上桌', 'cucumber'],
  ['汤羹', '快手汤和慢炖汤', 'pot-of-food'],
  ['主食', '米饭、面条和饼', 'cooked-rice'],
  ['早餐', '一天的第一顿', 'sunrise'],
  ['减脂餐', '少油少糖，也吃得饱', 'broccoli'],
  ['西餐', '意面、牛排和沙拉', 'fork-and-knife-with-plate'],
  ['烘焙甜点', '蛋糕、面包和糖水', 'shortcake'],
  ['饮品', '茶、咖啡和果汁', 'bubble-tea'],
] as const

export const typeTemplates: Template[] = numberTemplates(
  categories.map(([name, remark, drawing]) => ({ name, remark, icon: iconUrl(drawing), status: 0 as const })),
)

/** One text for each group, in the order of their codes. A name may be followed by "=" and a tip. */
const materials = [
  `番茄=熟透的更出汁 土豆=发芽、变绿的不要吃 黄瓜 茄子 青椒 胡萝卜 白萝卜 洋葱 大白菜 小白菜 上海青 包菜=也叫圆白菜、卷心菜 菠菜=先焯水去涩 生菜 油麦菜
   芹菜 韭菜 西兰花 菜花 四季豆=一定要烧熟透 冬瓜 南瓜 丝瓜 西葫芦 莲藕 山药=削皮时戴手套 莴笋 蒜苗 香菜 小米椒 香菇 金针菇`,
  `五花肉=红烧、回锅 猪里脊=最嫩，适合快炒 猪肉末=三分肥七分瘦 排骨 猪蹄 猪肝 牛腩=适合慢炖 牛里脊=逆着纹路切 牛腱子=适合卤 肥牛卷 羊肉 羊排 腊肠 培根 火腿`,
  `鲜虾 虾仁 鲈鱼=刺少，适合清蒸 鲫鱼=适合炖汤 草鱼 带鱼 黄花鱼 三文鱼 鱿鱼 蛤蜊=盐水泡两小时吐沙 扇贝 螃蟹 海带 紫菜 虾皮`,
  `鸡蛋 鸭蛋 鹌鹑蛋 皮蛋 咸鸭蛋 鸡胸肉=低脂高蛋白 鸡腿 鸡翅中 整鸡 鸭肉`,
  `嫩豆腐=做汤、麻婆豆腐 老豆腐=耐煎耐炖 豆腐干 豆腐皮=也叫千张 腐竹=冷水泡发 油豆腐 黄豆芽 绿豆芽 豆浆`,
  `大米 小米 糯米 米饭=隔夜的炒着更松散 面粉 面条 挂面 米粉 粉丝 年糕 燕麦 玉米 红薯 吐司`,
  `盐 白糖 冰糖 生抽=调味提鲜 老抽=上色，少量即可 香醋 料酒 蚝油=开封后冷藏 食用油 香油 淀粉 豆瓣酱=本身很咸，少放盐 番茄酱 鸡精 白胡椒粉 黑胡椒粉 孜然 花椒 八角 香叶 干辣椒 大葱 小葱 生姜 大蒜`,
  `木耳=现泡现吃，不要过夜 银耳 花生米 白芝麻 红枣 枸杞 牛奶 黄油 蜂蜜 可乐`,
]

export const materialTemplates: MaterialTemplate[] = numberTemplates(
  materials.flatMap((group, i) =>
    group.split(/\s+/).map((entry) => {
      const [content, remark = ''] = entry.split('=') as [string, string?]
      return { content, remark, category: (i + 1) as MaterialTemplate['category'], status: 0 as const }
    }),
  ),
)
