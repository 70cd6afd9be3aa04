import { join } from 'node:path'
import serveFiles from '@fastify/static'
import type { FastifyInstance } from 'fastify'
import { Refusal } from '../../model/refusal'
import type { House } from '../house'
import { BASE } from '../operations'
import { measureTexts } from '../quota'
import { keepPicture } from '../uploads'
import { withFile } from './bodies'
import { sendJson } from './replies'

const YEAR_MS = 365 * 86_400_000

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

  await app.register(serveFiles, {
    root: join(house.settings.dataDir, 'profile/upload'),
    prefix: `${BASE}/profile/upload/`,
    maxAge: YEAR_MS,
    immutable: true,
    index: false,
  })
}
