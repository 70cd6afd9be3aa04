import { basename, dirname, join } from 'node:path'
import serveFiles from '@fastify/static'
import type { FastifyInstance, FastifyReply } from 'fastify'
import { Refusal } from '../../model/refusal'
import type { House } from '../house'
import { BASE } from '../operations'
import { measureTexts } from '../quota'
import { smallCopy } from '../smallCopies'
import { keepPicture, ownerOf } from '../uploads'
import { withFile } from './bodies'
import { sendJson } from './replies'

const DAY_S = 86_400
const YEAR_MS = 365 * DAY_S * 1000

/** Stores the users' pictures and videos, and serves them. */
export async function pictures(app: FastifyInstance, { house }: { house: House }) {
  for (const path of ['upload', 'uploadAndCompress'])
    app.post(`${BASE}/common/${path}`, { config: { account: 'needed' } }, async (request, reply) => {
      const user = request.account
      await measureTexts(house, user)
      const fileName = await withFile(house.settings, request, (file, type) =>
        // A video must be sent as a video. With the name of a picture, a record would show it as a broken one.
        keepPicture(house, user, file, type.startsWith('video/')),
      )
      if (!fileName) throw new Refusal('请选择图片')
      return sendJson(reply, JSON.stringify({ code: 200, msg: '上传成功', fileName }))
    })

  /** Sends a small copy if the address asks for one. Returns false if the original is to be sent. */
  async function sendCopy(name: string, side: string | undefined, reply: FastifyReply): Promise<boolean> {
    const path = `/profile/upload/${name}`
    // An address only leads to another file if it is exactly that of a stored picture.
    const owner = side && ownerOf(house.store, path)
    if (!owner) return false
    const copy = await smallCopy(house, path, owner, Number(side))
    if (copy) reply.sendFile(basename(copy), dirname(copy))
    // The phone then only loads the original once, for all places.
    else reply.header('cache-control', `public, max-age=${DAY_S}`).redirect(BASE + path)
    return true
  }
  await app.register(async (files) => {
    files.addHook<{ Params: { '*': string }; Querystring: { side?: string } }>('preHandler', ({ params, query }, reply, next) => {
      sendCopy(params['*'], query.side, reply).then((isSent) => isSent || next(), next)
    })
    await files.register(serveFiles, {
      root: join(house.settings.dataDir, 'profile/upload'),
      prefix: `${BASE}/profile/upload/`,
      maxAge: YEAR_MS,
      immutable: true,
      index: false,
    })
  })
}
