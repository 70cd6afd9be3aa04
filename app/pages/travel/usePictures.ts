import type { TripDay } from '@model/books/travel/plan'
import { type Entry, HOLDER, MOST_PICTURES } from '@model/books/travel/trip'
import { commaList } from '@model/commaList'
import { ref } from 'vue'
import { modal } from '@/shell/dialogs'
import { hideLoading, showLoading, toast } from '@/shell/notice'
import { chooseImages, uploadAwaited } from '@/shell/pictures'
import { onNewest } from '@/use/onNewest'
import { sendsPictures } from '@/use/unsentPictures'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'
import { usePlan } from './usePlan'

/** The pictures of the trip, which are saved with "完成", and those of its days, which are stored in an entry at once. */
export function usePictures() {
  const { id, note, trip, pictures, write } = usePlan()
  /** How many pictures of the trip are being sent together. Those of a day are stored even if the user leaves. */
  const sending = ref(0)
  sendsPictures(() => ({ sending: sending.value, failed: 0 }))

  /** Pictures that were uploaded are used even if others have failed. */
  async function choose(present: string[], keep: (paths: string[]) => unknown, count = ref(0)) {
    const chosen = await chooseImages({ count: MOST_PICTURES - present.length })
    if (!chosen.length) return
    showLoading('上传中...', true)
    count.value = chosen.length
    const paths: string[] = []
    let reason = ''
    for (const picture of chosen) {
      const { fileName, error, msg } = await uploadAwaited(picture, { fields: { travelId: String(id.value) } })
      if (fileName) paths.push(fileName)
      else {
        console.warn('行程图片上传失败:', error)
        reason = msg ? `：${msg}` : ''
      }
    }
    const failed = chosen.length - paths.length
    if (failed) toast(`${paths.length ? `${failed}张` : ''}图片上传失败${reason}`)
    if (paths.length) await keep(paths)
    count.value = 0
    hideLoading()
  }
  const mayRemove = () => modal({ title: '提示', text: '确定要删除这张图片吗？', danger: true })
  const without = (path: string, paths: string[]) => paths.filter((other) => other !== path)
  /** Changes the pictures that an entry has at the moment. */
  const store = (entry: Entry, change: (paths: string[]) => string[]) =>
    onNewest(entry, ({ id, revision, images }) => $api.updateTravelDetail({ id, revision, images: change(commaList(images)).join() }))

  const addToTrip = () => choose(pictures.value, (paths) => note.pictures.push(...paths), sending)

  async function removeFromTrip(path: string) {
    if (!(await mayRemove())) return
    const send = () =>
      onNewest(trip.value, ({ id, revision, images }) =>
        $api.updateTravel({ id, revision, images: without(path, commaList(images)).join() }),
      )
    // A new picture is kept here until the user taps "完成".
    if (note.pictures.includes(path)) note.pictures = without(path, note.pictures)
    else await write(send, '删除失败', '删除成功')
  }

  const addToDay = ({ date, images, all }: TripDay) =>
    choose(images, (paths) => {
      // The pictures aren't stored in one of the day's plans, because that may be moved or deleted.
      const standing = all.find(({ type }) => type === HOLDER)
      if (standing) return write(() => store(standing, (present) => [...present, ...paths]), '图片保存失败')
      const times = { day: date, startTime: `${date} 00:00:00`, endTime: `${date} 00:00:00` }
      const holder = { type: HOLDER, price: 0, otherItem: '[]', remark: '自动创建的图片存储项', images: paths.join() } as const
      return write(() => $api.updateTravelDetail({ travelId: id.value, ...times, ...holder }), '创建图片项失败')
    })

  async function removeFromDay({ all }: TripDay, path: string) {
    const entry = all.find(({ images }) => commaList(images).includes(path))!
    if (!(await mayRemove())) return
    let left: string[] = []
    async function send() {
      const reply = await store(entry, (paths) => (left = without(path, paths)))
      return isDone(reply) && entry.type === HOLDER && !left.length ? $api.deleteTravelDetail({ id: entry.id }) : reply
    }
    await write(send, '图片保存失败')
  }

  return { addToTrip, removeFromTrip, addToDay, removeFromDay }
}
