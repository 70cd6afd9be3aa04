import { MOST_HEAT } from '../../model/books/eat/meals'
import { type Recognition, amountOf, normalizeRecognitionResult } from '../../model/books/eat/recognition'
import { Refusal } from '../../model/refusal'
import { is, readJson } from '../../model/shape'
import type { Reading } from '../call'
import { queues } from '../queues'
import { endingOf } from '../uploads'
import { relayJson } from './relay'

/* A vision model recognises the food in a photo. It must support the usual chat-completions format. */

const TITLE = '食物识别服务'
const QUESTION = `识别照片中的食物，并估算每种食物的份量和热量（千卡）。只回答一个 JSON 对象，不要写别的内容：
{"foods":[{"name":"食物名称","portion":"份量","calories":数字}],"totalCalories":数字,"summary":"一句话点评","confidence":0到1的数字}
照片中没有食物时，foods 为空数组。`

const kilocalories = (value: unknown): value is number | string => (amountOf(value) ?? Infinity) <= MOST_HEAT
const maybe = <T>(fits: (value: unknown) => value is T) => is.optional(is.either(fits, is.oneOf(null)))
/** A figure may be missing or have a unit after it. Then it doesn't count. */
const figure = maybe(is.either(is.text(100), is.number(-Infinity, MOST_HEAT)))
const answerShape = is.object({
  foods: is.list(is.object({ name: is.text(100), portion: maybe(is.either(is.text(100), kilocalories)), calories: figure }), 50),
  totalCalories: figure,
  summary: maybe(is.text(1000)),
})

interface Completion {
  choices?: { message?: { content?: unknown } }[]
}

/**
 * Finds the JSON object in the model's answer. Models often think aloud first, and put text or a code fence around the object.
 */
function objectIn(completion: unknown): string {
  const content = (completion as Completion | null)?.choices?.[0]?.message?.content
  const said = Array.isArray(content) ? content.map((part) => part?.text) : [content]
  const text = said
    .filter((part) => typeof part === 'string')
    .join('')
    .split('</think>')
    .at(-1)!
  return text.slice(text.indexOf('{'), text.lastIndexOf('}') + 1)
}

/** A large photo needs memory and time, and the model costs money. So an account can only send one at a time. */
const asking = queues(1)
export const recogniseFood = (call: Reading) => asking(call.user, () => recognise(call))

/** The model gets the picture and the question, but nothing about the user. The picture isn't stored. */
async function recognise({ picture, signal, house: { settings } }: Reading): Promise<Recognition> {
  const { visionUrl: url, visionKey: key, visionModel: model, visionTimeout: timeout } = settings
  if (!url || !model) throw new Refusal(`${TITLE}未配置`)
  if (!picture?.length) throw new Refusal('请选择图片')
  signal.throwIfAborted()
  const image = `data:image/${endingOf(picture).replace('jpg', 'jpeg')};base64,${picture.toString('base64')}`
  const content = [
    { type: 'text', text: QUESTION },
    { type: 'image_url', image_url: { url: image } },
  ]
  const completion = await relayJson({ title: TITLE, url, timeout, setting: 'VISION' }, 'chat/completions', {
    headers: key ? { authorization: `Bearer ${key}` } : {},
    body: { model, stream: false, messages: [{ role: 'user', content }] },
    signal,
  })

  const answer = readJson(answerShape, objectIn(completion))
  // Without any food there is no figure either, whatever else the model says.
  if (answer && !answer.foods.length) return { foods: [], totalCalories: null, summary: '', confidence: 0 }
  const isSummed = amountOf(answer?.totalCalories) === undefined
  // If a food were missing from the sum, the user would still think that the sum is for the whole meal.
  const isWhole = answer && !(isSummed && answer.foods.some(({ calories }) => !kilocalories(calories)))
  const seen = isWhole && normalizeRecognitionResult(answer)
  if (!seen || !kilocalories(seen.totalCalories)) throw new Refusal(`${TITLE}返回的内容无法识别`)
  return { ...seen, confidence: seen.confidence <= 1 ? seen.confidence : 0 }
}
