import { type ViewRow, userFeature } from '../../model/feature'
import { type Reading, readId } from '../call'
import { ownedKind } from '../ownedKind'

/** The parts of the View tab. Colours are stored by their position, so this order must never change. */
const VIEWS = ['习惯', '目标', '四象限', '时间线', '纪念日']

async function views(call: Reading): Promise<ViewRow[]> {
  const own = new Map((await kind.rows(call)).map((row) => [row.featureId, row]))
  const features = await call.house.kind('feature').rows(call)
  return VIEWS.map((view) => {
    const { id, name, icon } = features.find((feature) => feature.name === view)!
    return { featureName: name, isView: own.get(id)?.isView ?? 0, featureZhuId: id, icon }
  })
}

const kind = ownedKind(userFeature, {
  unique: ['featureId'],
  handlers: {
    appView: views,
    appSort: ({ list, ...call }) => {
      list.forEach((row, place) => kind.save({ ...call, list }, { featureId: readId(row.featureId), place }))
    },
  },
})

export default kind
