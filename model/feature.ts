import { type RecordOf, choice, code, flag, longText, recordKind, required, text, whole } from './fields'

/** A record book as the server offers it. */
export const feature = recordKind('feature', {
  name: text(20),
  /** The name of the tile's glyph. */
  icon: text(60),
  /** The background of the tile's square. */
  image: text(200),
  /** 0 means that the platform doesn't have it. */
  androidShow: flag('安卓显示'),
  appleShow: flag('苹果显示'),
  /** 0 means that the manual lists it. */
  status: code([1, 0], '状态'),
  content: longText(),
  place: whole(),
})

/** An account's settings for one record book. */
export const userFeature = recordKind('userFeature', {
  featureId: required(choice('feature', '功能')),
  /** 0 means that the home grid and the review show it. */
  status: whole('状态', 0),
  /** 0 means that the View tab shows it. */
  isView: whole('状态', 0),
  place: whole(),
})

export type FeatureRow = Omit<RecordOf<typeof feature>, 'content'> & {
  userFeature?: Pick<RecordOf<typeof userFeature>, 'featureId' | 'status' | 'isView'> | null
}

export interface ViewRow {
  featureName: string
  isView: number
  featureZhuId: number
  icon: string
}
