/** The default texts of the two agreements. The operator replaces them. */
export const agreements = {
  userProtocol: `<p>欢迎使用 Tessaly。Tessaly 用来记录你的生活，你写下的内容属于你自己。</p>
<p>请妥善保管你的密码。请不要用本应用保存或传播违反法律法规的内容。</p>
<p>你可以随时注销账号，注销后你的全部记录、图片和登录信息都会被删除，且无法恢复。</p>`,
  privacyPolicy: `<p>你的记录保存在你所连接的服务器上，只有你登录后才能读取。</p>
<p>为了登录，我们保存你的邮箱；密码只保存其摘要。银行卡号、账户密码等敏感内容加密保存。</p>
<p>相机、相册、位置和通讯录只在你使用相应功能时才会访问，且会先征得你的同意。</p>`,
}
