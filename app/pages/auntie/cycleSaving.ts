import { type CycleDay, menstrualRecords, temperatureComplaint } from '@model/books/auntie'
import { toast } from '@/shell/notice'
import type { SelfSaving } from '@/use/selfSaving'
import { $api } from '@/utils/api'

/** What is entered for a day, besides the two marks for its period. */
export type DayEntries = Pick<CycleDay, 'time' | 'aiai' | 'flowRate' | 'pain' | 'remark'> & { temperature: string }

export const cycleSaving: SelfSaving<DayEntries> = {
  kind: menstrualRecords,
  isOnly: true,
  /** An impossible temperature is left out, and everything else is still saved. */
  send({ temperature, ...entries }) {
    const complaint = temperatureComplaint(temperature ?? '')
    if (complaint) toast(complaint)
    return $api.updateMenstrualRecords({ ...entries, ...(temperature !== undefined && !complaint && { temperature }) })
  },
  unsent: '这一天的记录未保存，连上网络后会自动保存',
}
