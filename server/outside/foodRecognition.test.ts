import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { openTestHouse } from '../testHouse'
import { TEST_PHOTO, openTestVision } from './testVision'

const t = await openTestHouse()
const vision = await openTestVision()
const { token } = t.account()
// This uses a real connection. There the photo has arrived long before the answer, and its sender is still waiting.
const address = await t.app.listen({ port: 0, host: '127.0.0.1' })
beforeEach(() => {
  Object.assign(t.house.settings, vision.settings, { visionTimeout: 25_000 })
  vision.asked.length = 0
})
afterAll(() => (vision.close(), t.close()))

async function discern(bytes: Buffer = TEST_PHOTO, headers = { token }) {
  const payload = new FormData()
  payload.append('file', new Blob([new Uint8Array(bytes)]), 'lunch.jpg')
  return (await fetch(`${address}/prod-api/modules/meals/discern`, { method: 'POST', headers, body: payload })).json()
}

const foods = [
  { name: '米饭', portion: '一碗', calories: 230 },
  { name: '青菜', portion: '', calories: 45.5 },
]
const lunch = { foods, totalCalories: 275.5, summary: '很清淡', confidence: 0.8 }

test('the model gets the key and the picture, but nothing about the user', async () => {
  vision.say(JSON.stringify(lunch))
  expect(await discern()).toMatchObject({ code: 200, data: lunch })
  const [{ url, headers, body }] = vision.asked as [(typeof vision.asked)[0]]
  expect([url, headers.authorization]).toEqual(['/v1/chat/completions', 'Bearer the-key'])
  expect(JSON.parse(body)).toMatchObject({
    model: 'eyes',
    messages: [{ content: [{ type: 'text' }, { image_url: { url: `data:image/png;base64,${TEST_PHOTO.toString('base64')}` } }] }],
  })
  expect(JSON.stringify(vision.asked)).not.toContain(token)
})

test.each<[string, unknown, object]>([
  ['inside a code fence, after some thinking', `<think>{先看看}</think>好的：\n\`\`\`json\n${JSON.stringify(lunch)}\n\`\`\``, lunch],
  ['in parts', [{ type: 'text', text: JSON.stringify(lunch) }], lunch],
  [
    'without a total, and with too high a confidence',
    JSON.stringify({ foods, confidence: 80, more: 'x' }),
    { ...lunch, summary: '', confidence: 0 },
  ],
  [
    'with a total, although the foods have no valid figures',
    '{"foods":[{"name":"米饭","calories":"230 kcal"},{"name":"汤"}],"totalCalories":230}',
    {
      foods: [
        { name: '米饭', portion: '', calories: 0 },
        { name: '汤', portion: '', calories: 0 },
      ],
      totalCalories: 230,
      summary: '',
      confidence: 0,
    },
  ],
  [
    'that there is no food',
    '{"foods":[],"totalCalories":0,"summary":"热量未知，请再拍1张","confidence":0.9}',
    { foods: [], totalCalories: null, summary: '', confidence: 0 },
  ],
])('a reply %s is understood', async (_how, content, data) => {
  vision.say(content)
  expect((await discern()).data).toEqual(data)
})

test.each<[string, unknown]>([
  ['prose', '大约 300 千卡'],
  ['nothing', null],
  ['half an object', '{"foods":[{"name":"米饭","calories":230},'],
  ['a food without a figure', '{"foods":[{"name":"米饭","calories":"很多"}]}'],
  ['a negative figure', '{"foods":[{"name":"米饭","calories":-230}]}'],
  ['more than anybody can eat', '{"foods":[{"name":"米饭","calories":90000},{"name":"面","calories":90000}]}'],
])('a reply with %s is refused', async (_what, content) => {
  vision.say(content)
  expect(await discern()).toEqual({ code: 500, msg: '食物识别服务返回的内容无法识别', data: null })
})

test('without a sign-in, a picture or the settings, no request is sent', async () => {
  expect((await discern(TEST_PHOTO, { token: '' })).code).toBe(300)
  expect((await discern(Buffer.from('<html>'))).msg).toBe('只能上传图片')
  expect((await t.call('discernMeals', {}, { token })).msg).toBe('请选择图片')
  t.house.settings.visionUrl = ''
  expect(await discern()).toEqual({ code: 500, msg: '食物识别服务未配置', data: null })
  expect(vision.asked).toEqual([])
})

test('refusals and timeouts have our own messages', async () => {
  vision.next = { status: 401, body: '{"error":"wrong key the-key"}' }
  const log = vi.spyOn(console, 'error').mockReturnValue()
  expect((await discern()).msg).toBe('食物识别服务暂时不可用，请稍后再试')
  expect(log).toHaveBeenCalledWith("The service in VISION_URL failed (401): it doesn't accept VISION_KEY.")
  vision.next = undefined
  t.house.settings.visionTimeout = 50
  expect((await discern()).msg).toBe('食物识别服务响应超时')
  log.mockRestore()
})
