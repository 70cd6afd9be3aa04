import { momentOf } from '@model/day'
import { clock } from '@/shell/clock'
import { noteReply } from '@/shell/connection'
import { changeUser, signedInUser, storage } from '@/shell/storage'
import { hideLoading, showLoading } from '@/shell/notice'
import { askToSignIn } from '@/shell/router'

/** The address of the server. The paths of stored pictures are relative to it. */
export const BASE_URL: string = import.meta.env.VITE_BASE_URL || '/prod-api/'
const TIMEOUT = 60_000
/** A proxy returns these codes if it can't reach the server. */
export const UNREACHED = [502, 503, 504]
const UNKNOWN = -1

export interface Envelope<T> {
  code: number | string
  msg: string
  data: T
  /** After a save, the record's new revision. */
  revision?: number
  /** The phone's own copy, because the server couldn't be reached. */
  isKept?: true
}
/** Whether the request has succeeded. Servers send the code as a number or as text. */
export const isDone = (reply: { code?: number | string }) => String(reply.code) === '200'

/** Whether the user has to sign in again. */
export const isSignedOut = (reply?: { code?: number | string } | null) => String(reply?.code) === '300'

/** A reply like the server's, for what needs no request. */
export const replyWith = <T>(data: T): Envelope<T> => ({ code: 200, msg: '', data })

/** Whether it is unknown what the server has done. */
export const isLost = ({ code }: Envelope<unknown>) => code === UNKNOWN || UNREACHED.includes(Number(code))

type Answers<R> = { [N in keyof R]: R[N] extends Promise<Envelope<infer T>> ? T : never }
/** Combines several requests into one. Returns the data of all of them, or the first reply that has failed. */
export async function together<R extends Record<string, Promise<Envelope<unknown>>>>(requests: R): Promise<Envelope<Answers<R>>> {
  const replies = await Promise.all(Object.entries(requests).map(async ([name, request]) => [name, await request] as const))
  const failed = replies.find(([, reply]) => !isDone(reply))
  const data = Object.fromEntries(replies.map(([name, reply]) => [name, reply.data])) as Answers<R>
  return { ...(failed ?? replies[0]!)[1], data }
}

interface HttpRequest {
  /** Relative to the server's address, without a leading "/". */
  url: string
  method?: string
  data?: unknown
  hideLoading?: boolean
  /** For requests before the sign-in. They are sent without the user's headers, and their replies never sign anybody out. */
  signedOut?: boolean
  /** For requests that the app sends by itself. Their replies never sign anybody out either. */
  unasked?: boolean
  /** Whether the body is sent form-encoded. */
  form?: boolean
  /** Whether the reply is a zip file or a similar one, unless the request fails. */
  file?: boolean
  /** The server performs requests with the same id only once. */
  requestId?: string
}

/** Commas aren't encoded, because an address may contain the ids of a thousand chosen records. */
const queryOf = (data: object) =>
  new URLSearchParams(
    Object.entries(data).flatMap(([name, value]) => (value === undefined || value === null ? [] : [[name, String(value)]])),
  )
    .toString()
    .replaceAll('%2C', ',')

/** Calls `moved` whenever a part of the content arrives. */
function watched({ body, headers }: Response, moved: () => void): Response {
  const watch = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
    transform(part, passed) {
      moved()
      passed.enqueue(part)
    },
  })
  return new Response(body?.pipeThrough(watch), { headers })
}

/** Sends one request. It never rejects: every result is an envelope. */
export async function http<T = unknown>(request: HttpRequest): Promise<Envelope<T>> {
  const { url, data = {}, hideLoading: quiet = false, signedOut, unasked, form, file, requestId } = request
  const method = (request.method ?? 'POST').toUpperCase()
  const user = storage.getSync('user')
  const token = (!user?.isGuest && user?.accessToken) || ''
  const isGet = method === 'GET'
  const query = isGet ? queryOf(data as object) : ''
  const body = isGet ? undefined : form ? queryOf(data as object) : JSON.stringify(data)

  const headers: Record<string, string> = {
    'content-type': isGet || form ? 'application/x-www-form-urlencoded' : 'application/json',
    // Which day it is depends on where the user is, not on the server.
    moment: momentOf(clock.now()),
  }
  if (!signedOut) Object.assign(headers, { token, userId: String(user?.id ?? 0) }, requestId && { requestId })

  if (!quiet) showLoading()
  const patience = new AbortController()
  let timer: ReturnType<typeof setTimeout>
  function wait() {
    clearTimeout(timer)
    timer = setTimeout(() => patience.abort(), TIMEOUT)
  }
  wait()
  try {
    const reply = await fetch(BASE_URL + url + (query && `?${query}`), { method, headers, body, signal: patience.signal })
    // Years of photos may take minutes, so a file is only given up if it stands still.
    const content = await (file ? watched(reply, wait) : reply).blob()
    noteReply(!UNREACHED.includes(reply.status))
    // The content has to begin like a zip file. Otherwise an error message would be saved as a workbook and look damaged.
    if (file && reply.ok && (await content.slice(0, 2).text()) === 'PK') return { code: 200, msg: '', data: content as T }
    return read<T>(file ? 200 : reply.status, await content.text(), signedOut || unasked ? undefined : token)
  } catch {
    noteReply(false)
    console.error('API请求失败:', url)
    return { code: UNKNOWN, msg: patience.signal.aborted ? '网络请求超时' : '网络请求失败', data: [] as T }
  } finally {
    clearTimeout(timer!)
    if (!quiet) hideLoading()
  }
}

function read<T>(status: number, text: string, token: string | undefined): Envelope<T> {
  let body: Partial<Envelope<T>> | undefined
  try {
    body = JSON.parse(text)
  } catch {
    // The body is empty or not from our server. That is handled below.
  }
  if (token !== undefined && isSignedOut(body)) {
    signOutIfStill(token)
    return { code: 300, msg: '登录失效', data: [] as T }
  }
  if (status !== 200) {
    console.error('API请求返回状态码异常:', status)
    return { code: status, msg: '服务器异常', data: [] as T }
  }
  return body && typeof body === 'object' ? (body as Envelope<T>) : { code: 500, msg: '数据格式错误', data: [] as T }
}

/** A late reply to an old token must not sign out a user who has signed in again since. */
export function signOutIfStill(token: string) {
  if ((signedInUser()?.accessToken ?? '') !== token) return
  changeUser()
  void askToSignIn('replace')
}
