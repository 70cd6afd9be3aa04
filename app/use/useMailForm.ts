import { onBeforeUnmount, ref } from 'vue'
import { isPassword, looksLikeMail } from '@model/account'
import { toast } from '@/shell/notice'
import { $api } from '@/utils/api'
import { type Envelope, isDone, isLost, replyWith } from '@/utils/requset'

const WAIT_SECONDS = 60

/** The fields and rules for mail, mailed code and password that sign-in, registration, reset and binding share. */
export function useMailForm(start = '') {
  const mail = ref(start)
  const code = ref('')
  const password = ref('')
  const wait = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined
  onBeforeUnmount(() => clearInterval(timer))

  const mailChecks = () => [!mail.value && '请输入邮箱', !looksLikeMail(mail.value) && '邮箱格式不正确']
  const codeChecks = () => [!code.value && '请输入验证码']
  const passwordChecks = () => [!password.value && '请输入密码', !isPassword(password.value) && '密码格式不正确']

  /** Sends a code by mail. The next one can be requested after a minute. */
  async function sendCode() {
    const complaint = [...mailChecks(), wait.value > 0 && '不能重复获取'].find(Boolean)
    if (complaint) return toast(complaint)
    const until = Date.now() + WAIT_SECONDS * 1000
    wait.value = WAIT_SECONDS
    timer = setInterval(() => {
      wait.value = Math.max(0, Math.ceil((until - Date.now()) / 1000))
      if (!wait.value) clearInterval(timer)
    }, 1000)
    const reply = await $api.getMailCode({ mail: mail.value })
    if (!isDone(reply)) toast(reply.msg)
  }

  let isUnanswered = false
  /**
   * Sends the form. A code works only once, so if an earlier reply got lost, the same code is refused now. `hasWorked` then checks
   * whether that earlier request was successful.
   */
  async function submit<R extends Envelope<unknown> | undefined>(send: () => Promise<R>, hasWorked: () => Promise<boolean>) {
    const reply = await send()
    if (isUnanswered && reply && !isDone(reply) && (await hasWorked())) return replyWith(null)
    isUnanswered ||= !!reply && isLost(reply)
    return reply
  }
  /** Whether the account with this mail address has this password. */
  const canSignIn = async () => isDone(await $api.loginMail({ mail: mail.value, password: password.value }))

  return { mail, code, password, wait, mailChecks, codeChecks, passwordChecks, sendCode, submit, canSignIn }
}
