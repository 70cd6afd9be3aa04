import { standingOut } from '@model/colour'
import { clamp, round as rounded } from '@model/decimal'
import type { EChartsCoreOption } from 'echarts/core'

export interface Series {
  name?: string
  /** One value for each category. Null leaves a gap. */
  values: readonly (number | null)[]
  colour?: string
  /** For lines: whether the line is dashed. */
  dashed?: boolean
  /** For lines: shows the name at the end of the line instead of in the legend. */
  named?: boolean
  /** For lines: replaces the chart's own width and points. */
  width?: number
  points?: number
  /** For columns: a colour for each of them. */
  colours?: readonly string[]
  /** For columns: the text above each of them. "" shows none. */
  texts?: readonly string[]
}
interface Slice {
  name: string
  value: number
  colour: string
}

/** What a chart shows. A colour is either written out or the name of a theme colour ("--brand"). */
export interface ChartData {
  type: 'line' | 'area' | 'column' | 'radar' | 'ring' | 'pie' | 'gauge'
  /** For lines, areas, columns and radars. */
  categories?: readonly string[]
  series?: readonly Series[]
  /** For rings and pies. */
  slices?: readonly Slice[]
  /** For gauges: how far it is filled, from 0 to 1, and the end and colour of each band. */
  value?: number
  bands?: readonly [end: number, colour: string][]

  /** Which axes are drawn. By default columns only have the one with the categories. */
  axes?: 'none' | 'categories' | 'both'
  /** The highest number of categories that are labelled. */
  labels?: number
  /** By how many degrees the labels are turned. */
  turned?: number
  /** The ends of the value axis. With `fitted` they follow the values, and the axis may not begin at 0. */
  min?: number
  max?: number
  fitted?: boolean
  /** The smallest step between two numbers on the value axis. It is 1 for whole numbers. */
  step?: number
  /** Connects lines across their gaps. */
  bridged?: boolean
  /** A dashed line across the chart, with its name, and its name in the legend. */
  mark?: { name: string; value: number; colour: string; legend?: string }
  /** How values are written on the value axis, and at the point that is touched. */
  axisText?: (value: number) => string
  valueText?: (value: number) => string
  /** The width of lines and columns, the size of points, and the radius of columns (one for all corners, or one for each). */
  width?: number
  points?: number
  radius?: number | number[]
  /** The opacity of areas, from 0 to 1. */
  filled?: number
  /** For pies: the text beside a slice. "{b}" is its name, "{c}" its value and "{d}" its percentage. */
  sliceText?: string
}

export const hasAxes = ({ type }: ChartData) => ['line', 'area', 'column'].includes(type)

/**
 * Whether there is nothing to draw. If all values are 0, the chart is only drawn if the end of its axis is set, because the
 * library would otherwise make up the numbers.
 */
export function isEmptyChart(chart: ChartData): boolean {
  const { type, categories = [], series = [], slices = [], max } = chart
  if (type === 'gauge') return false
  if (type === 'ring' || type === 'pie') return !slices.some(({ value }) => value > 0)
  const isValue = hasAxes(chart) && max === undefined ? Boolean : (value: number | null) => value !== null
  return !categories.length || !series.some(({ values }) => values.some(isValue))
}

/**
 * Where the value axis should end if a few high peaks would make everything else flat, as a salary does in a month of small
 * expenses. The peaks reach the end of the axis, and their values are written on them. The mark is always below it.
 */
export function endBelowPeaks(values: readonly number[], mark = 0): { max?: number; interval?: number } {
  const rising = values.filter((value) => value > 0).sort((a, b) => a - b)
  const usual = rising.find((value, i) => i + 1 >= rising.length * 0.75 && rising[i + 1]! > value * 4)
  if (!usual) return {}
  const highest = Math.max(usual, mark)
  const unit = 10 ** Math.floor(Math.log10(highest / 4))
  const interval = [1, 1.5, 2, 2.5, 3, 4, 5, 6, 8, 10].find((step) => step * unit * 4 >= highest)! * unit
  return { max: interval * 4, interval }
}

/** The width of a chart's categories on the narrowest phone, and the width of one character of a value. */
const [LEAST_WIDTH, LETTER_WIDTH] = [230, 7]

/**
 * The row for each peak's value, from left to right. Neighbouring values are written above one another, so that each stays above
 * its own peak.
 */
export function peakRows(peaks: readonly { at: number; text: string }[], categories: number): number[] {
  const ends: number[] = []
  return peaks.map(({ at, text }) => {
    const middle = (at / Math.max(1, categories - 1)) * LEAST_WIDTH
    const half = (text.length * LETTER_WIDTH) / 2
    const free = ends.findIndex((end) => end <= middle - half)
    const row = free < 0 ? ends.length : free
    ends[row] = middle + half
    return row
  })
}

/** The part of the chart's width and height that the name of a mark needs. */
const [NAME_WIDTH, NAME_HEIGHT] = [0.3, 0.13]

/**
 * Finds a place for the name of a mark that no curve crosses: above or below the middle of its line, or else at one of its ends. If
 * the curves stay near the line, the name moves away from it, by half its own height at a time.
 */
export function markPlace(value: number, series: readonly Pick<Series, 'values'>[], min: number, max: number) {
  const height = (max - min) * NAME_HEIGHT
  const curves = series.map(({ values }) =>
    values.flatMap((value, i) => (value === null ? [] : [[i / (values.length - 1 || 1), value] as const])),
  )
  const places = [0, 1, 2, 3].flatMap((away) =>
    ([1, 0, 2] as const).flatMap((end) => (['top', 'bottom'] as const).map((position) => ({ end, position, away }))),
  )
  const isFree = ({ end, position, away }: (typeof places)[number]) => {
    const [from, to] = [(end / 2) * (1 - NAME_WIDTH), (end / 2) * (1 - NAME_WIDTH) + NAME_WIDTH]
    const near = value + (position === 'top' ? 1 : -1) * (away / 2) * height
    const [low, high] = position === 'top' ? [near, near + height] : [near - height, near]
    if (away && (low < min || high > max)) return false
    // If a piece of a curve overlaps the name, it may cross it.
    return curves.every((points) =>
      points.every(([x, y], i) => {
        const [nextX, nextY] = points[i + 1] ?? [x, y]
        return nextX < from || x > to || Math.max(y, nextY) <= low || Math.min(y, nextY) >= high
      }),
    )
  }
  return places.find(isFree) ?? places[0]!
}

/** Shortens the numbers of a value axis, which has little room: 1234 stays 1234, 12000 becomes 1.2万 and 120000000 becomes 1.2亿. */
export function shortNumber(value: number): string {
  const [part, unit] = Math.abs(value) >= 1e8 ? [1e8, '亿'] : Math.abs(value) >= 1e4 ? [1e4, '万'] : [1, '']
  return Math.round((value / part) * (unit ? 10 : 100)) / (unit ? 10 : 100) + unit
}

/** The ends of a fitted axis if all values are the same. The library's own would be much too far away. */
export function closeEnds(values: readonly number[]): { min?: number; max?: number } {
  const [value = 0] = values
  if (!value || values.some((other) => other !== value)) return {}
  const step = 10 ** Math.floor(Math.log10(Math.abs(value) / 20))
  return { min: rounded(Math.floor(value / step - 1) * step, 9), max: rounded(Math.ceil(value / step + 1) * step, 9) }
}

/**
 * The numbers on an axis whose two ends are set. These are only round numbers, because others at the ends would be too close to
 * the next.
 */
export function figuresBetween(min: number, max: number): number[] {
  const unit = 10 ** Math.floor(Math.log10((max - min) / 4))
  const step = [1, 2, 5, 10].find((step) => step * unit * 5 >= max - min)! * unit
  const first = Math.ceil(min / step)
  return Array.from({ length: Math.floor(max / step) - first + 1 }, (_, i) => rounded((first + i) * step, 9))
}

type Colour = (colour: string) => string

/** The chart as options for the charting library. `colour` looks up theme colours. */
export function chartOption(chart: ChartData, colour: Colour): EChartsCoreOption {
  const { type, valueText } = chart
  return {
    animationDuration: 500,
    textStyle: { fontFamily: 'inherit' },
    tooltip: {
      show: type !== 'gauge',
      trigger: hasAxes(chart) ? 'axis' : 'item',
      triggerOn: 'none',
      confine: true,
      padding: [8, 12],
      backgroundColor: colour('--card'),
      borderColor: colour('--line'),
      textStyle: { color: colour('--text'), fontSize: 12 },
      axisPointer: { type: type === 'column' ? 'none' : 'line', lineStyle: { color: colour('--text-3') } },
      ...(valueText && { valueFormatter: (value: unknown) => (typeof value === 'number' ? valueText(value) : '-') }),
    },
    ...(type === 'radar'
      ? radar(chart, colour)
      : type === 'gauge'
        ? gauge(chart, colour)
        : chart.slices
          ? round(chart, colour)
          : axes(chart, colour)),
  }
}

function axes(chart: ChartData, colour: Colour): EChartsCoreOption {
  const { type, categories = [], series = [], mark, fitted, labels, turned = 0 } = chart
  const drawn = [...series.flatMap(({ values }) => values), mark?.value].filter((value) => typeof value === 'number')
  const isFree = type === 'area' && !fitted && chart.min === undefined && chart.max === undefined
  const { interval, ...ends }: { min?: number; max?: number; interval?: number } = fitted
    ? closeEnds(drawn)
    : isFree
      ? endBelowPeaks(drawn, mark?.value)
      : {}
  const { min = ends.min, max = ends.max } = chart
  const customValues = chart.min !== undefined && chart.max !== undefined ? figuresBetween(chart.min, chart.max) : undefined
  const { axes = type === 'column' ? 'categories' : 'both', axisText = shortNumber } = chart
  const small = { color: colour('--text-2'), fontSize: 11 }
  const xAxis = {
    type: 'category',
    data: categories,
    boundaryGap: type === 'column',
    show: axes !== 'none',
    axisLine: { show: false },
    axisTick: { show: false },
    axisLabel: {
      ...small,
      margin: 10,
      rotate: turned,
      ...(turned && { width: 64, overflow: 'truncate' }),
      interval: labels ? Math.max(0, Math.ceil(categories.length / labels) - 1) : type === 'column' ? 0 : 'auto',
    },
  }
  const peaks = type === 'column' || max === undefined ? [] : peaksAbove(max, series)
  const rows = peakRows(
    peaks.map(({ at, value }) => ({ at, text: axisText(value) })),
    categories.length,
  )
  return {
    grid: {
      left: 2,
      right: type === 'column' ? 2 : series.some(({ named }) => named) ? 38 : 8,
      top: 16 + Math.max(0, ...rows) * ROW_HEIGHT,
      bottom: 2,
      outerBoundsMode: axes === 'none' ? 'none' : 'same',
    },
    xAxis: mark ? [xAxis, MARK_AXIS] : xAxis,
    yAxis: {
      type: 'value',
      min,
      max,
      scale: fitted,
      show: axes === 'both',
      // A quarter of 100 isn't a round step, so the last step would be shorter.
      splitNumber: max === 100 ? 5 : 4,
      interval,
      minInterval: chart.step,
      axisLabel: { ...small, formatter: axisText, customValues },
      axisTick: { show: false, customValues },
      splitLine: { lineStyle: { color: colour('--line'), type: [4, 4] } },
    },
    series: [
      ...series.map((one) => (type === 'column' ? columns(chart, one, colour) : curve({ ...chart, max }, one, colour))),
      ...(mark ? [markLine(mark, markPlace(mark.value, series, min ?? 0, max ?? Math.max(...drawn)), colour)] : []),
      {
        type: 'line',
        data: peaks.map(({ at, value, colour: own }, i) => ({
          value: [at, max],
          label: {
            show: true,
            formatter: axisText(value),
            position: 'top',
            // At the ends the text would reach beyond the chart.
            align: at === 0 ? 'left' : at > categories.length * 0.93 ? 'right' : 'center',
            offset: [0, -rows[i]! * ROW_HEIGHT],
            color: standingOut(colour(own), colour('--card'), 4.6),
            fontSize: 11,
          },
        })),
        ...UNSEEN_LINE,
      },
    ],
  }
}

const ROW_HEIGHT = 13
/** A series that can't be seen and only has labels. */
const UNSEEN_LINE = { symbolSize: 0.1, showAllSymbol: true, silent: true, tooltip: { show: false }, lineStyle: { width: 0 } }

const peaksAbove = (max: number, series: readonly Series[]) =>
  series
    .flatMap(({ values, colour = '--brand' }) =>
      values.flatMap((value, at) => (value !== null && value > max ? [{ at, value, colour }] : [])),
    )
    .sort((a, b) => a.at - b.at)

const columns = ({ width, radius = 10 }: ChartData, { name, values, colour: own = '--brand', colours, texts }: Series, colour: Colour) => ({
  type: 'bar',
  name,
  barWidth: width,
  barMaxWidth: 20,
  data: values.map((value, i) => ({
    value,
    itemStyle: { color: colour(colours?.[i % colours.length] ?? own), borderRadius: radius },
    label: { show: !!texts?.[i], formatter: texts?.[i], position: 'top', color: colour('--text-2'), fontSize: 12, fontWeight: 600 },
  })),
})

function curve(
  { type, filled = 0.2, bridged, max = Infinity, ...chart }: ChartData,
  { name, values, colour: own = '--brand', dashed, named, width = chart.width ?? 2, points = chart.points }: Series,
  colour: Colour,
) {
  const color = colour(own)
  // A value between two gaps has no line on either side, so it can only be seen with its point.
  const isOnly = values.filter((value) => value !== null).length === 1
  const end = named ? values.findLastIndex((value) => value !== null) : -1
  const isAlone = (i: number) => (bridged ? isOnly : (values[i - 1] ?? null) === null && (values[i + 1] ?? null) === null)
  return {
    type: 'line',
    name,
    color,
    smooth: 0.35,
    smoothMonotone: 'x',
    // Values are drawn only as high as the axis, but the tooltip shows the real ones.
    encode: { x: 0, y: 1, tooltip: 2 },
    data: values.map((value, i) => ({
      value: [i, value && Math.min(value, max), value],
      symbolSize: Math.max(points || 0, isAlone(i) ? 8 : i === end ? 0.1 : 0),
      ...(i === end && {
        label: { show: true, formatter: name, position: 'right', color: colour('--text'), fontSize: 13, fontWeight: 600 },
      }),
    })),
    symbol: 'circle',
    showAllSymbol: true,
    connectNulls: bridged,
    lineStyle: { width, ...(dashed && { type: [6, 4] }) },
    ...(type === 'area' && {
      areaStyle: {
        opacity: filled,
        color: {
          type: 'linear',
          x: 0,
          y: 0,
          x2: 0,
          y2: 1,
          colorStops: [
            { offset: 0, color },
            { offset: 1, color: `${color}00` },
          ],
        },
      },
    }),
  }
}

/** The ends and the middle of the mark, however many categories the chart has. */
const MARK_AXIS = { type: 'category', data: [0, 1, 2], boundaryGap: false, show: false, axisPointer: { show: false } }

/** The mark is a series of its own, so that the value axis includes it. */
const markLine = (
  { name, value, colour: own }: NonNullable<ChartData['mark']>,
  { end, position, away }: ReturnType<typeof markPlace>,
  colour: Colour,
) => ({
  type: 'line',
  xAxisIndex: 1,
  color: colour(own),
  data: MARK_AXIS.data.map((i) => ({
    value,
    label: {
      show: i === end,
      formatter: name,
      position,
      distance: 5 + away * 10,
      align: (['left', 'center', 'right'] as const)[end],
      color: colour('--text-2'),
      fontSize: 11,
      textBorderColor: colour('--card'),
      textBorderWidth: 3,
    },
  })),
  symbolSize: 0.1,
  showAllSymbol: true,
  silent: true,
  tooltip: { show: false },
  lineStyle: { width: 1.5, type: [6, 4] },
})

function round({ type, slices = [], sliceText }: ChartData, colour: Colour): EChartsCoreOption {
  return {
    series: {
      type: 'pie',
      animationDuration: 500,
      radius: type === 'ring' ? ['62%', '94%'] : sliceText ? '58%' : '94%',
      data: slices.map(({ name, value, colour: own }) => ({ name, value, itemStyle: { color: colour(own) } })),
      label: { show: !!sliceText, formatter: sliceText, color: colour('--text-2'), fontSize: 12 },
      labelLine: { show: !!sliceText, length: 10, length2: 8 },
      itemStyle: { borderWidth: type === 'ring' ? 0 : 2, borderColor: colour('--card') },
      emphasis: { scaleSize: 5, itemStyle: { opacity: 0.8 } },
    },
  }
}

function radar({ categories = [], series = [], max = 100, filled = 0.3 }: ChartData, colour: Colour): EChartsCoreOption {
  const line = { lineStyle: { color: colour('--line') } }
  // If a value is beyond the outer edge, the edge moves for all axes.
  const rim = Math.max(max, ...series.flatMap(({ values }) => values.map(Number)))
  const short = (name: string) => ([...name].length > 5 ? `${[...name].slice(0, 4).join('')}…` : name)
  return {
    radar: {
      indicator: categories.map((name) => ({ name, max: rim })),
      radius: '70%',
      splitNumber: 4,
      splitArea: { show: false },
      splitLine: line,
      axisLine: line,
      axisName: { color: colour('--text-2'), fontSize: 12, formatter: short },
    },
    series: {
      type: 'radar',
      symbolSize: 6,
      data: series.map(({ name, values, colour: own = '--brand' }) => ({
        name,
        value: values,
        itemStyle: { color: colour(own) },
        lineStyle: { width: 2 },
        areaStyle: { opacity: filled },
      })),
    },
  }
}

function gauge({ value = 0, bands = [[1, '--brand']], width = 16 }: ChartData, colour: Colour): EChartsCoreOption {
  return {
    series: {
      type: 'gauge',
      min: 0,
      max: 1,
      center: ['50%', '62%'],
      radius: '120%',
      startAngle: 210,
      endAngle: -30,
      axisLine: { roundCap: true, lineStyle: { width, color: [[1, colour('--fill')]] } },
      progress: {
        show: true,
        width,
        roundCap: true,
        itemStyle: { color: colour(bands.find(([end]) => value <= end)?.[1] ?? bands.at(-1)![1]) },
      },
      pointer: { show: false },
      axisTick: { show: false },
      splitLine: { show: false },
      axisLabel: { show: false },
      detail: { show: false },
      data: [{ value: clamp(value, 0, 1) }],
    },
  }
}
