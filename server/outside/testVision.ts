import { type IncomingHttpHeaders, createServer } from 'node:http'
import type { AddressInfo } from 'node:net'

/** A small local server that plays the vision model. It answers with `next`. Without one, it doesn't answer at all. */
export async function openTestVision() {
  const vision = {
    next: undefined as { status?: number; body: string } | undefined,
    asked: [] as { url?: string; headers: IncomingHttpHeaders; body: string }[],
    /** Answers in the right format, with this text. */
    say: (content: unknown) => void (vision.next = { body: JSON.stringify({ choices: [{ message: { role: 'assistant', content } }] }) }),
  }
  const server = createServer(async (request, reply) => {
    vision.asked.push({ url: request.url, headers: request.headers, body: Buffer.concat(await request.toArray()).toString() })
    if (vision.next) reply.writeHead(vision.next.status ?? 200).end(vision.next.body)
  })
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  return Object.assign(vision, {
    settings: { visionUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`, visionKey: 'the-key', visionModel: 'eyes' },
    close: () => server.close().closeAllConnections(),
  })
}

/** A picture of one pixel. */
export const TEST_PHOTO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==',
  'base64',
)
