import { Refusal } from '../../model/refusal'

/*
 * All questions to outside services go through here. Their addresses and keys come from the settings and stay on this server, and
 * a service learns nothing about the users. Whatever goes wrong becomes a `Refusal` that the user can read.
 */

export interface Service {
  /** The start of each message to the user, such as "食物识别服务". */
  title: string
  /** Comes from the settings. "" if there is none. */
  url: string
  /** The start of its settings' names, such as "VISION". If it is given, the log says what the operator can change. */
  setting?: string
  /** The limit for the whole answer, in milliseconds. */
  timeout?: number
  maxBytes?: number
  /**
   * A host to which it may redirect, such as "archive.org", including its subdomains. Without this, it has to stay on its own
   * host.
   */
  store?: string
  /** The mail address of the operator, for services that require one. */
  contact?: string
}

interface Question {
  query?: Record<string, string>
  headers?: Record<string, string>
  /** If it is given, the request is a POST with this as JSON. */
  body?: object
  /** Stops the request when nobody is waiting for the answer any more. */
  signal?: AbortSignal
}

function log({ setting }: Service, fault: string | number) {
  if (!setting) return
  const advice: Record<string, string> = {
    401: `it doesn't accept ${setting}_KEY.`,
    403: `it doesn't accept ${setting}_KEY.`,
    404: `check ${setting}_URL, and the name of the model if it has one.`,
    429: 'you have reached its limit or used up your credit.',
  }
  console.error(`The service in ${setting}_URL failed (${fault})${advice[fault] ? `: ${advice[fault]}` : '.'}`)
}

const MAX_REDIRECTS = 5

const liesIn = ({ hostname }: URL, store?: string) => !!store && (hostname === store || hostname.endsWith(`.${store}`))

/** Only follows redirects to the service's own hosts. */
async function fetchOnHost(service: Service, address: URL, request: RequestInit, redirects = 0): Promise<Response> {
  const reply = await fetch(address, { ...request, redirect: 'manual' })
  const location = [301, 302, 303, 307, 308].includes(reply.status) && reply.headers.get('location')
  if (!location) return reply
  await reply.body?.cancel()
  const next = new URL(location, address)
  const isOwn = next.origin === address.origin || liesIn(next, service.store)
  if (!isOwn || redirects === MAX_REDIRECTS) throw new Refusal(`${service.title}转向了其他地址`)
  return fetchOnHost(service, next, reply.status < 307 ? { ...request, method: 'GET', body: undefined } : request, redirects + 1)
}

/** The answer of the service, whatever its status. `path` is added to the address of the service, and can't leave it. */
export async function relay(
  service: Service,
  path: string,
  { query = {}, headers, body, signal: asker }: Question = {},
): Promise<{ status: number; type: string; bytes: Buffer }> {
  const { title, url, timeout = 10_000, maxBytes = 1024 * 1024 } = service
  if (!url) throw new Refusal(`${title}未配置`)
  const late = AbortSignal.timeout(timeout)
  try {
    const base = new URL(url.replace(/\/*$/, '/')).href
    const address = new URL(base + path.replace(/^\//, ''))
    if (!address.href.startsWith(base)) throw new Refusal(`${title}没有这个地址`)
    for (const [name, value] of Object.entries(query)) address.searchParams.set(name, value)
    const reply = await fetchOnHost(service, address, {
      signal: asker ? AbortSignal.any([late, asker]) : late,
      headers: {
        ...(service.contact && { 'user-agent': `Tessaly (${service.contact})` }),
        ...(body && { 'content-type': 'application/json' }),
        ...headers,
      },
      ...(body && { method: 'POST', body: JSON.stringify(body) }),
    })
    const chunks: Uint8Array[] = []
    let size = 0
    for await (const chunk of reply.body ?? []) {
      if ((size += chunk.length) > maxBytes) throw new Refusal(`${title}返回的内容过大`)
      chunks.push(chunk)
    }
    return { status: reply.status, type: reply.headers.get('content-type') ?? '', bytes: Buffer.concat(chunks) }
  } catch (error) {
    if (error instanceof Refusal || asker?.aborted) throw error
    // Other errors may contain the address, and with it the key.
    log(service, late.aborted ? 'no answer in time' : ((error as { cause?: { code?: string } }).cause?.code ?? 'unknown reason'))
    throw new Refusal(late.aborted ? `${title}响应超时` : `${title}暂时无法连接`)
  }
}

/** The JSON of a successful answer. It comes from a stranger, so check each part before you use it. */
export async function relayJson(service: Service, path: string, question?: Question): Promise<unknown> {
  const { status, bytes } = await relay(service, path, question)
  if (status !== 200) {
    log(service, status)
    throw new Refusal(`${service.title}暂时不可用，请稍后再试`)
  }
  try {
    return JSON.parse(bytes.toString())
  } catch {
    throw new Refusal(`${service.title}返回的内容无法识别`)
  }
}
