/** The end of the manual page for a book that is stored on the phone: `onlyHere('比赛记录')`. */
export const onlyHere = (records: string) =>
  `<p>${records}只保存在这台设备上，不会上传，也不跟随账号；清除浏览器数据或卸载应用后无法找回。</p>
<p>用 iPhone 的浏览器时，请先点分享按钮，选“添加到主屏幕”，再从主屏幕打开应用记录：一周没打开过的网站，浏览器会删除它的数据。</p>`
