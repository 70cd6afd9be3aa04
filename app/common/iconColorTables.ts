/*
 * Colours, emoji and icon groups that the books share. Stored records refer to colours, to positions in the emoji sets and to
 * groups of pictures, so neither the order nor the values may ever change.
 */

const words = (text: string) => text.trim().split(/\s+/)

/** The colours of all colour pickers. */
const colors = words(`
  #F8BCB1 #F19280 #E69C9B #FDDEC9 #C2E5EB #84CDE0 #69B0AC #E47176
  #DF9588 #AA9ACF #AAD0F8 #7AB7EE #FBD37B #727EC8 #B0CCD7 #91B496
  #CBDCB8 #A0CD7A #EFD49F #0064A8 #72A3C4 #83CA7A #B7E0B4 #8ACE93
  #6DCEC3 #975054 #F3E7E7 #8B93A6 #B1C7D5 #A1C5BB #C4B8AC #F2F1EF
  #D7E4EC #B4CFC6 #DADEE1 #D0E2D6 #E1D8D9 #84817A #E9CFCE #FCEBDB
  #A1E0CF #F4E764 #F1BE3F #F2774B #FCCAB1 #EFEFEF #ABB7B7 #B1F2B2
  #F8DB8F #F39E43 #E3BEBC #C1BFC0 #AEBAA2 #CBC2DF #FEEBCD #BBCAE9
  #82CFDF #6DBAF2 #84AED8 #7FDFD3 #AF6391 #C1B6E1 #D3DBE8 #5E98BD
  #57BBAF #AFE5B1 #908A94 #DBD9DA #92A2AF #F2CFBB #EC755F #FFCFB9
  #947CAE #D3CCC1 #DB806E #C5CFD8 #D1DCD6 #A781E8 #BE9BD3 #009FFF
`)

export const iconColorTables = {
  /** The categories of reimbursements store a position in this set. */
  icons: words(`
  👕 👟 👜 💄 💍 🕶️ 🎩 🧣 🌞 🍚 🍜 🍔 🍕 🍰 🍎 🍉
  🥤 ☕ 🍺 🥩 🥬 🍳 🚗 🚕 🚌 🚇 🚄 ✈️ 🚲 ⛽ 🅿️ 🏠
  🛋️ 🛏️ 🚿 💡 🔌 🧹 🧺 🔧 📱 💻 📷 🎧 ⌨️ 🖨️ 📚 ✏️
  📝 🎓 🎨 🎵 🎬 🎮 🎤 ⚽ 🏀 🏊 🏃 💪 🎫 🏖️ 🏨 🗺️
  🎁 🧧 🎂 🌹 👶 🍼 🧸 👵 🐶 🐱 🐟 💊 🏥 🦷 📦 📮
  💰
  `),
  iconsHabit: words(`
  🌱 🏃 🚴 🏊 🧘 🏋️ ⚽ 🏀 🎾 🏓 🏸 🥊 ⛰️ 🚶 💃 📚
  📖 ✏️ 📝 🎓 🔤 🧮 🎨 🎹 🎸 🎤 🎧 📷 🧩 ♟️ 💧 🍎
  🥗 🥛 🍵 🥚 🍚 🥕 🍌 🚭 ⏰ 🌙 🛌 🌞 🪥 🚿 🧼 💊
  🧹 🧺 🍳 🛒 🪴 🐶 🐱 👪 👶 💌 📞 💬 💼 💻 📧 📊
  💡 🎯 🏆 🥇 🚀 💰 🐷 💳 ❤️ 😊 🙏 🧠 👀 🦷 💅 ✂️
  🎁 🌈
  `),
  iconsSky: words(`
  ☀️ 🌤️ ⛅ 🌥️ ☁️ 🌦️ 🌧️ ⛈️ 🌩️ 🌨️ ❄️ ☃️ ⛄ 🌬️ 💨 🌪️
  🌫️ 🌈 ☂️ ☔ ⚡ 🔥 💧 🌊 🌙 🌛 🌜 🌚 🌝 🌞 🌑 🌒
  🌓 🌔 🌕 🌖 🌗 🌘 ⭐ 🌟 🌠 ✨ ☄️ 🪐 🌍 🌎 🌏 🌌
  🌅 🌄 🌇 🌆 🌃 🌉 🏙️ 🏔️ ⛰️ 🌋 🗻 🏕️ 🏖️ 🏜️ 🏝️ 🌸
  🌷 🌹 🌺 🌻 🌼 🍀 🌿 🍃 🍂 🍁 🌾 🌵 🌴 🌳 🌲 🎐
  🎑 🎆
  `),

  colorList: colors.map((background, index) => ({ background, index })),
  /** The segments of ring charts: warm colours for expenses, cool ones for income. */
  colorListOut: words(`
  #FBD37B #F19280 #F4E764 #F2774B #FCCAB1 #FDDEC9 #F8BCB1 #E47176
  #DF9588 #F8DB8F #F39E43 #E3BEBC #AA9ACF #EFD49F #975054 #F3E7E7
  #8B93A6 #F1BE3F #B1C7D5 #A1C5BB #E69C9B #C4B8AC #F2F1EF #D7E4EC
  #F2CFBB #EC755F #FFCFB9 #DADEE1 #D0E2D6 #E1D8D9 #84817A #E9CFCE
  #FCEBDB #D3CCC1 #DB806E #AF6391 #EFEFEF #D1DCD6 #DBD9DA #FEEBCD
  `),
  colorListIn: words(`
  #C2E5EB #69B0AC #A1E0CF #ABB7B7 #B1F2B2 #C1BFC0 #AEBAA2 #CBC2DF
  #AAD0F8 #7AB7EE #84CDE0 #727EC8 #BBCAE9 #82CFDF #6DBAF2 #84AED8
  #7FDFD3 #C1B6E1 #D3DBE8 #0064A8 #72A3C4 #83CA7A #B7E0B4 #8ACE93
  #6DCEC3 #5E98BD #57BBAF #AFE5B1 #908A94 #92A2AF #B4CFC6 #947CAE
  #C5CFD8 #A781E8 #BE9BD3 #009FFF #B0CCD7 #91B496 #CBDCB8 #A0CD7A
  `),

  /** The groups of pictures. `ids` is the type of their pictures. */
  iconCategory: groups('生活 1001 学习 1002 运动 1003 工作 1004 果蔬 1005 数码宝贝 1006 玩乐 1007 女神 1008 其他 1009'),
  iconCategoryMore: groups('生活 3101 学习 3102 运动 3103 工作 3104 美妆 3105 婴儿 3106 宠物 3107 音乐 3108'),
  iconCategoryAsset: groups(
    '数码 998 账户 999 生活 1001 学习 1002 运动 1003 工作 1004 果蔬 1005 数码宝贝 1006 玩乐 1007 女神 1008 其他 1009',
  ),

  /** The categories of matters store one of these names. */
  iconsMatter: words(`
  order platform shopbag basket theme tag baby vip service birthday
  bankcard pay notice creative clock time tip warning folder calendar
  image-text write pushpin link success-circle sing voice video sound phone
  headset mouse notebook game camera live-stream monitor tel program iot
  code bigbug wifi hotspot battery-full sport-jog sport-run sport-swim sport-cycle biology
  chemistry pharmacy bed pillow sofa bathtub plant eat location delivery
  taxi logistics airplane suitcase balancecar bus steamship train wheelchair data
  home menu-circle plane dashboard company flag alipay tiktok taobao iphone
  qq dingtalk sina vscode gitee github cute taichi piggy-bank umbrella
  moon light cloud wea-sun wea-rain-heavy empty-cart
  `).map((name) => `tn-icon-${name}`),
}

export interface IconGroup {
  id: number
  name: string
  ids: number
}
function groups(text: string): IconGroup[] {
  const parts = words(text)
  return parts.flatMap((name, i) => (i % 2 ? [] : [{ id: i / 2, name, ids: Number(parts[i + 1]) }]))
}
