import { type RecordOf, code, day, flag, recordKind, sealed, text } from './fields'

/** An account's profile. Its mail address, password and other ways to sign in are stored separately. */
export const serviceUser = recordKind('serviceUser', {
  name: text(50, '昵称'),
  avatar: text(500, '头像'),
  info: text(50, '个性签名'),
  birth: day('生日'),
  sex: code([0, 1], '性别'),
  job: code([0, 1, 2], '职业'),
  lockStatus: flag('密码保护'),
  lockPassword: sealed(text(6, '锁屏密码')),
})

type Account = RecordOf<typeof serviceUser>

/** What every sign-in returns. */
export interface SignedInUser extends Pick<Account, 'id' | 'name' | 'avatar' | 'info' | 'birth' | 'sex' | 'job' | 'lockStatus'> {
  accessToken: string
  mail: string | null
  unionId: string | null
  qqUnionId: string | null
  lockPassword?: string
}

/** What users see of their own account. */
export type Profile = Omit<Account, 'lockPassword'> & Pick<SignedInUser, 'mail' | 'unionId' | 'qqUnionId'>

/** Only checks how the text begins. Whether the address exists shows once a code is mailed to it. */
export const looksLikeMail = (text: string) => /^[\w.+-]+@[\w-]+.[\w-]/.test(text)

/** 6 to 13 letters and digits, with at least one of each. */
export const isPassword = (text: string) => /^(?=.*[a-z])(?=.*\d)[a-z\d]{6,13}$/i.test(text)
/** Tells iPhones which passwords they can propose. */
export const PASSWORD_RULES = 'minlength: 6; maxlength: 13; required: lower; required: upper; required: digit'

/** The PIN of the app lock has 4 to 6 digits. */
export const isPin = (text: string) => /^\d{4,6}$/.test(text)

/** Whether the text is exactly one plain address, which is safe to hand to a mail server. */
export const isOneMailAddress = (text: string) =>
  text.length <= 254 && /^[\w.+-]{1,64}@[a-z\d](?:[a-z\d-]*[a-z\d])?(?:\.[a-z\d](?:[a-z\d-]*[a-z\d])?)*$/i.test(text)
