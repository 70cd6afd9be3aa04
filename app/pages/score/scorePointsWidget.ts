import type { GridRow } from '@model/books/score'
import { widgetFeed } from '@/utils/widgetFeed'

const pointsSnapshot = (
  weekRange: string,
  weekIndex: number,
  residueScore: number,
  total: number,
  award: number,
  punishment: number,
  grid: GridRow[],
  eventsId: number,
  personId: number,
  roleStatus: 0 | 1,
) => ({
  weekRange,
  weekIndex,
  residueScore,
  total,
  award,
  punishment,
  tasks: grid.map(({ pointsRecords: records, ...task }) => ({
    ...task,
    completedDays: records.filter(({ id }) => id).length,
    totalDays: 7,
    records,
  })),
  eventsId,
  personId,
  roleStatus,
})

export const scorePointsWidget = widgetFeed('ScorePointsWidget', 'syncScorePointsData', pointsSnapshot, { android: 'Points' })
