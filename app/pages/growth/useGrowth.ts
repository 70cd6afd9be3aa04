import { GROWTH_MEASURES, type GrowthRecord, aged } from '@model/books/growth'
import { isDay } from '@model/day'
import { phoneKind } from '@model/editable'
import { computed, reactive, ref } from 'vue'
import { clock } from '@/shell/clock'
import { toast, toastDone } from '@/shell/notice'
import { definePhoneStore } from '@/use/definePhoneStore'
import { useForm } from '@/use/useForm'

const useRecords = definePhoneStore<GrowthRecord[]>('growthRecords', [], { isSound: (records) => records.every(({ date }) => isDay(date)) })
const useBirthDate = definePhoneStore<string>('growthBirthDate', '2022-01-01', { isSound: isDay })

/** The child's records and date of birth, and the form for a new measurement. */
export function useGrowth() {
  const page = useRecords()
  const birth = useBirthDate()
  const form = reactive({ date: clock.today(), height: '', weight: '', headCircumference: '' })
  const labels = { date: '日期', height: '身高', weight: '体重', headCircumference: '头围' }
  const { edit, keepToday, keepDraft } = useForm(phoneKind('growthRecord', labels), form)
  keepToday('date')
  const busy = ref(false)

  async function addGrowthData(done: string) {
    if (busy.value) return
    const typed = GROWTH_MEASURES.map((measure) => form[measure].trim())
    if (!typed.some(Boolean)) return toast('请至少填写一项测量数据')
    const values = typed.map((text) => (text ? Number(text) : null))
    if (values.some((value) => value !== null && !(value > 0 && value < 1000))) return toast('请输入有效数字')

    const [height = null, weight = null, headCircumference = null] = values
    const record = { id: +clock.now(), date: form.date, height, weight, headCircumference }
    busy.value = true
    const isKept = await page.change((records) => aged([...records, record], birth.data.value))
    // The second half of a double tap would find the form empty and show an error.
    setTimeout(() => (busy.value = false), isKept ? 500 : 0)
    if (!isKept) return
    for (const measure of GROWTH_MEASURES) form[measure] = ''
    edit.fill()
    keepDraft()
    toastDone(done)
  }

  const birthDate = computed({
    get: () => birth.data.value,
    set: async (day) => (await birth.set(day)) && page.change((records) => aged(records, day)),
  })
  // The ages always follow from the current date of birth, even if the app was killed before the records were saved with it.
  const records = computed(() => aged(page.data.value, birthDate.value))

  return { page, records, birthDate, form, busy, addGrowthData }
}
