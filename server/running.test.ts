import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { connect as connectPlain } from 'node:net'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { connect } from 'node:tls'
import Fastify from 'fastify'
import { expect, onTestFinished, test, vi } from 'vitest'
import { followCertificate, readCertificate } from './certificate'
import { readSettings } from './settings'
import { testCertificates } from './testCertificates'

function folder(): string {
  const path = mkdtempSync(join(tmpdir(), 'tessaly-'))
  onTestFinished(() => rmSync(path, { recursive: true, force: true }))
  return path
}

test.each([
  [{ PORT: 'eighty' }, 'PORT=eighty has to be a whole number'],
  [{ TIME_ZONE: 'Asia/Shangai' }, "TIME_ZONE=Asia/Shangai isn't a time zone"],
  [{ MAIL_URL: 'mail.example.cn:587' }, 'MAIL_URL has to be a complete address that begins with smtps:// or smtp://'],
  [{ MAIL_URL: 'smtps://me:sEcret#1@example.cn' }, 'MAIL_URL has to be a complete address'],
  [{ MAIL_URL: 'smtps://me:12#3@example.cn' }, 'MAIL_URL has to be a complete address'],
  [{ MAIL_URL: 'smtps://me:100%@example.cn' }, 'MAIL_URL has to be a complete address'],
  [{ TLS_CERT: 'a.crt' }, 'Set both TLS_CERT and TLS_KEY, or neither'],
  [{ TRUST_PROXY: '127.0.0.1' }, 'TRUST_PROXY=127.0.0.1 has to be 1 or 0'],
  [{ ALLOWED_ORIGINS: 'app.example.cn' }, 'ALLOWED_ORIGINS: app.example.cn has to be an address'],
  [{ ALLOWED_ORIGINS: 'https://a.cn/app' }, 'ALLOWED_ORIGINS: https://a.cn/app has to be an address without a path'],
  [{ MAP_TILE_SYSTEM: 'bd09' }, 'MAP_TILE_SYSTEM=bd09 has to be wgs84 or gcj02'],
  [{ DATA_DIR: '~other/data' }, 'DATA_DIR=~other/data has to be the full path of a folder or file'],
])('a wrong setting is reported in one line: %j', (env, words) => {
  expect(() => readSettings(env)).toThrow(words)
  expect(() => readSettings(env)).not.toThrow('sEcret')
})

test('settings are accepted in the usual spellings', () => {
  const MAP_TILE_URL = 'https://{s}.tiles.example.cn/{z}/{x}/{y}.png'
  const written = {
    MAP_TILE_URL,
    MAP_TILE_SYSTEM: 'GCJ-02',
    TIME_ZONE: 'asia/shanghai',
    TRUST_PROXY: 'true',
    ALLOWED_ORIGINS: 'https://A.cn/, http://b.cn:80,http://192.168.1.2:8081',
    DATA_DIR: '~/data',
  }
  expect(readSettings(written)).toMatchObject({
    mapTileUrl: MAP_TILE_URL,
    mapTilesShifted: true,
    timeZone: 'Asia/Shanghai',
    trustProxy: true,
    allowedOrigins: ['https://a.cn', 'http://b.cn', 'http://192.168.1.2:8081'],
    dataDir: join(homedir(), 'data'),
  })
})

test('a renewed certificate is used without a restart, but an invalid one never is', async () => {
  const at = folder()
  const put = (file: 'crt' | 'key', name: keyof typeof testCertificates) => writeFileSync(join(at, file), testCertificates[name][file])
  put('crt', 'first')
  put('key', 'first')

  const files = { tlsCert: join(at, 'crt'), tlsKey: join(at, 'key') }
  const app = Fastify({ https: readCertificate(files) })
  const said = [vi.spyOn(console, 'log').mockReturnValue(), vi.spyOn(console, 'error').mockReturnValue()]
  const unfollow = followCertificate(app.server, files, 20)
  const { port } = new URL(await app.listen({ port: 0, host: '127.0.0.1' }))
  onTestFinished(async () => {
    unfollow()
    await app.close()
    for (const spy of said) spy.mockRestore()
  })
  const served = () =>
    new Promise((done) => {
      const socket = connect({ port: Number(port), host: '127.0.0.1', rejectUnauthorized: false }, () => {
        done(socket.getPeerCertificate().subject.CN)
        socket.destroy()
      })
    })

  expect(await served()).toBe('first')
  put('crt', 'second')
  await expect.poll(() => said[1]!.mock.calls.length).toBeGreaterThan(0)
  expect(await served()).toBe('first')
  put('key', 'second')
  await expect.poll(served).toBe('second')
})

test('a signal to npm also stops the server, even while somebody is uploading a film', async () => {
  const env = { ...process.env, npm_lifecycle_event: 'start', DATA_DIR: folder(), PORT: '0', HOST: '127.0.0.1' }
  const shell = spawn('sh', ['-c', 'node scripts/run.mjs server/main.ts; true'], { env, stdio: ['ignore', 'pipe', 'inherit'] })
  // This closes when the last program that could write to it has ended.
  const ended = new Promise((done) => shell.stdout.once('close', done))
  const port = await new Promise<number>((done) => {
    shell.stdout.on('data', (text) => /localhost:(\d+)/.test(text) && done(Number(/localhost:(\d+)/.exec(text)![1])))
  })
  const film = connectPlain(port, '127.0.0.1')
  film.on('error', () => {})
  film.write(
    'POST /prod-api/modules/serviceUser/loginMail HTTP/1.1\r\nhost: a\r\ncontent-type: application/json\r\ncontent-length: 9999\r\n\r\n{',
  )
  const slowly = setInterval(() => film.write(' '), 100)
  film.once('close', () => clearInterval(slowly))
  shell.kill()
  await ended
}, 30_000)
