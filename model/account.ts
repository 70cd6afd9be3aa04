import { type RecordOf, code, day, flag, recordKind, sealed, text } from './fields'

/** An account's profile; how one signs in to it is kept apart. */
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

/** The answer to every sign-in. */
export interface SignedInUser extends Pick<Account, 'id' | 'name' | 'avatar' | 'info' | 'birth' | 'sex' | 'job' | 'lockStatus'> {
  accessToken: string
  mail: string | null
  unionId: string | null
  qqUnionId: string | null
  lockPassword?: string
}

/** An account as its own user reads it. */
export type Profile = Omit<Account, 'lockPassword'> & Pick<SignedInUser, 'mail' | 'unionId' | 'qqUnionId'>

/**
 * Looks at the beginning of the text only: whether an address exists is for the code that is mailed to
 * it to find out.
 */
export const looksLikeMail = (text: string) => /^[\w.+-]+@[\w-]+.[\w-]/.test(text)

/** 6 to 13 letters and digits with at least one of each. */
export const isPassword = (text: string) => /^(?=.*[a-z])(?=.*\d)[a-z\d]{6,13}$/i.test(text)

/** The PIN of the app lock: 4 to 6 digits. */
export const isPin = (text: string) => /^\d{4,6}$/.test(text)

/** Exactly one plain address, as a mail server may be handed it. */
export const isOneMailAddress = (text: string) =>
  text.length <= 254 && /^[\w.+-]{1,64}@[a-z\d](?:[a-z\d-]*[a-z\d])?(?:\.[a-z\d](?:[a-z\d-]*[a-z\d])?)*$/i.test(text)
