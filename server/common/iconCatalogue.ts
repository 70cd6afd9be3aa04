/*
 * The picture catalogue. Records store the id of an icon, so an id must never get another picture. Each group has its type, its
 * first id and its pictures in order. A picture may also have an id of its own.
 */
const groups: [type: number, firstId: number, pictures: string][] = [
  // 生活. Other code uses 1, 7, 75 and 220 as defaults for new records.
  [
    1001,
    1,
    `闪光 sparkles, 回家 house-with-garden, 睡觉 person-in-bed, 起床 alarm-clock, 洗澡 shower, 刷牙 toothbrush, 未记录 thought-balloon,
     做饭 cooking, 打扫 broom, 洗衣 t-shirt, 购物 shopping-bags, 喝水 tumbler-glass, 吃药 pill, 理发 scissors, 遛狗 dog-face, 养猫 cat-face,
     浇花 potted-plant, 灯泡 light-bulb, 沙发 couch-and-lamp, 钥匙 key, 快递 package, 礼物 wrapped-gift, 图钉 pushpin=75, 新芽 seedling=220`,
  ],
  [
    1002,
    26,
    `读书 books, 写字 writing-hand, 笔记 memo, 毕业 graduation-cap, 书包 backpack, 铅笔 pencil, 打开的书 open-book, 尺子 straight-ruler,
     英语 input-latin-letters, 数学 input-numbers, 算盘 abacus, 化学 alembic, 生物 dna, 物理 atom-symbol, 天文 telescope, 地理 world-map,
     美术 artist-palette, 音乐 musical-score, 满分 hundred-points, 学校 school`,
  ],
  [
    1003,
    51,
    `跑步 running-shoe, 骑车 bicycle, 游泳 person-swimming, 瑜伽 person-in-lotus-position, 力量 flexed-biceps, 篮球 basketball, 足球 soccer-ball,
     排球 volleyball, 网球 tennis, 乒乓球 ping-pong, 羽毛球 badminton, 棒球 baseball, 保龄球 bowling, 台球 pool-8-ball, 拳击 boxing-glove,
     爬山 hiking-boot, 滑雪 skis, 滑板 skateboard, 跳舞 woman-dancing, 秒表 stopwatch`,
  ],
  [
    1004,
    101,
    `上班 briefcase, 电脑 laptop, 会议 busts-in-silhouette, 电话 telephone-receiver, 邮件 envelope, 日程 spiral-calendar, 图表 bar-chart,
     增长 chart-increasing, 剪贴板 clipboard, 文件夹 file-folder, 打印 printer, 办公楼 office-building, 目标 bullseye, 工具 hammer-and-wrench,
     演讲 microphone, 合作 handshake, 出差 luggage, 火箭 rocket, 咖啡 hot-beverage, 回形针 linked-paperclips, 工资 money-bag, 手机 mobile-phone, 收据 receipt`,
  ],
  [
    1005,
    131,
    `苹果 red-apple, 香蕉 banana, 葡萄 grapes, 草莓 strawberry, 西瓜 watermelon, 桃子 peach, 橘子 tangerine, 柠檬 lemon, 樱桃 cherries, 菠萝 pineapple,
     芒果 mango, 猕猴桃 kiwi-fruit, 蓝莓 blueberries, 椰子 coconut, 西红柿 tomato, 胡萝卜 carrot, 玉米 ear-of-corn, 西兰花 broccoli, 青菜 leafy-green,
     黄瓜 cucumber, 茄子 eggplant, 土豆 potato, 蘑菇 mushroom, 辣椒 hot-pepper`,
  ],
  [
    1006,
    161,
    `霸王龙 t-rex, 雷龙 sauropod, 小恐龙 dragon-face, 飞龙 dragon, 独角兽 unicorn, 机器人 robot, 外星人 alien-monster, 幽灵 ghost, 章鱼 octopus, 小鸡 hatching-chick,
     企鹅 penguin, 青蛙 frog, 熊猫 panda, 考拉 koala, 狐狸 fox, 老虎 tiger-face, 狮子 lion, 小熊 bear, 兔子 rabbit-face, 仓鼠 hamster`,
  ],
  [
    1007,
    191,
    `游戏 video-game, 电影 clapper-board, 爆米花 popcorn, 唱歌 studio-microphone, 耳机 headphone, 吉他 guitar, 钢琴 musical-keyboard, 画画 crayon, 拍照 camera,
     旅行 airplane, 海滩 beach-with-umbrella, 露营 camping, 摩天轮 ferris-wheel, 旋转木马 carousel-horse, 烟花 fireworks, 聚会 party-popper, 气球 balloon,
     钓鱼 fishing-pole, 拼图 puzzle-piece, 骰子 game-die`,
  ],
  [
    1008,
    241,
    `口红 lipstick, 美甲 nail-polish, 裙子 dress, 高跟鞋 high-heeled-shoe, 手提包 handbag, 皇冠 crown, 戒指 ring, 镜子 mirror, 护肤 lotion-bottle, 香皂 soap,
     蝴蝶结 ribbon, 花束 bouquet, 玫瑰 rose, 樱花 cherry-blossom, 郁金香 tulip, 蝴蝶 butterfly, 爱心 sparkling-heart, 蛋糕 shortcake, 奶茶 bubble-tea, 墨镜 sunglasses`,
  ],
  [
    1009,
    271,
    `太阳 sun, 月亮 crescent-moon, 星星 star, 彩虹 rainbow, 云朵 cloud, 雨伞 umbrella-with-rain-drops, 雪花 snowflake, 火焰 fire, 水滴 droplet, 四叶草 four-leaf-clover,
     奖杯 trophy, 奖牌 sports-medal, 铃铛 bell, 放大镜 magnifying-glass-tilted-left, 锁 locked, 汽车 automobile, 公交 bus, 火车 high-speed-train, 地球 globe-showing-asia-australia, 红包 red-envelope,
     热面 steaming-bowl, 地铁 metro, 打车 taxi, 卷纸 roll-of-paper`,
  ],
  // There must be exactly twelve faces, in this order.
  [
    6,
    401,
    `开心 grinning-face-with-smiling-eyes, 平静 relieved-face, 喜欢 smiling-face-with-hearts, 期待 star-struck, 感动 face-holding-back-tears, 搞怪 zany-face,
     困倦 sleeping-face, 无聊 expressionless-face, 焦虑 anxious-face-with-sweat, 难过 crying-face, 生气 angry-face, 生病 face-with-thermometer`,
  ],
  // How good a meal was.
  [
    6666,
    451,
    `美味 face-savoring-food, 满足 smiling-face-with-smiling-eyes, 惊喜 star-struck, 嘴馋 drooling-face, 一般 neutral-face, 太辣 hot-face,
     吃撑 face-exhaling, 难吃 nauseated-face`,
  ],
  [
    8008,
    501,
    `白开水 droplet, 茶 teacup-without-handle, 咖啡 hot-beverage, 牛奶 glass-of-milk, 果汁 beverage-box, 奶茶 bubble-tea, 汽水 cup-with-straw, 蜂蜜水 honey-pot,
     椰汁 coconut, 热汤 steaming-bowl, 啤酒 beer-mug, 红酒 wine-glass, 鸡尾酒 tropical-drink, 清酒 sake, 酸奶 jar, 养生壶 teapot`,
  ],
  [
    998,
    601,
    `手机 mobile-phone, 电脑 laptop, 台式机 desktop-computer, 键盘 keyboard, 鼠标 computer-mouse, 耳机 headphone, 相机 camera, 摄像机 video-camera, 电视 television, 手表 watch,
     游戏机 video-game, 音箱 speaker-high-volume, 打印机 printer, 电池 battery, 收音机 radio, 软盘 floppy-disk`,
  ],
  [
    999,
    631,
    `现金 money-bag, 银行卡 credit-card, 银行 bank, 红包 red-envelope, 钱包 purse, 硬币 coin, 人民币 yen-banknote, 美元 dollar-banknote, 欧元 euro-banknote, 英镑 pound-banknote,
     股票 chart-increasing, 基金 bar-chart, 黄金 gem-stone, 房产 house, 存钱罐 pig-face, 账单 receipt`,
  ],
]

interface IconRow {
  id: number
  type: number
  name: string
  /** The name of the drawing in the picture set. */
  drawing: string
}

export const iconRows: IconRow[] = groups.flatMap(([type, firstId, pictures]) =>
  pictures.split(',').map((picture, i) => {
    const [name, drawing, id] = picture.trim().split(/[ =]/) as [string, string, string?]
    return { id: id ? +id : firstId + i, type, name, drawing }
  }),
)

export const iconUrl = (drawing: string) => `/profile/icon/${drawing}.svg`

const urls = new Map(iconRows.map(({ id, drawing }) => [id, iconUrl(drawing)]))
/** The path of a picture in the catalogue. Replies contain it in addition to the id. */
export const iconUrlOf = (id: number) => urls.get(id) ?? ''
