import { type RecordOf, choice, code, flag, longText, recordKind, required, text, whole } from './fields'

/** A record book as the server offers it. */
export const feature = recordKind('feature', {
  name: text(20),
  /** Name of the tile's glyph. */
  icon: text(60),
  /** Background of the tile's square. */
  image: text(200),
  /** 0: not offered on that platform. */
  androidShow: flag('安卓显示'),
  appleShow: flag('苹果显示'),
  /** 0: listed in the manual. */
  status: code([1, 0], '状态'),
  content: longText(),
  place: whole(),
})

/** What one account chose for one record book. */
export const userFeature = recordKind('userFeature', {
  featureId: required(choice('feature', '功能')),
  /** 0: on the home grid and in the review. */
  status: whole('状态', 0),
  /** 0: in the View tab. */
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
