import { version } from '../../package.json'
import { momentOf } from '../../model/day'
import type { House } from '../call'
import { agreements } from '../common/agreements'
import { welcome } from '../common/welcome'
import { diaryTemplates } from '../books/diary/templates'
import { featureRows } from '../common/tiles'
import { iconRows, iconUrl } from '../common/iconCatalogue'

/**
 * The rows that every database holds, with fixed ids. Runs at each start, so it may be changed and
 * extended; rows that whoever runs the server edits are only put in place once.
 */
export function seed({ store, kind, clock }: House) {
  store.transaction(() => {
    kind('icon').seed(
      store,
      iconRows.map(({ id, type, name, drawing }) => ({ id, type, name, url: iconUrl(drawing) })),
    )
    kind('feature').seed(store, featureRows)
    kind('matterType').seed(store, [
      { id: 1, name: '日常', icon: 'tn-icon-order', background: '#91B496' },
      { id: 2, name: '工作', icon: 'tn-icon-suitcase', background: '#7AB7EE' },
    ])
    kind('diary').seed(store, diaryTemplates)
    kind('icon').seedOnce(store, [
      { id: 901, type: 1, name: version },
      { id: 911, type: 11, name: version },
    ])
    kind('commonInfo').seedOnce(store, [{ id: 1 }])
    kind('serviceNotice').seedOnce(store, [{ id: 1, ...welcome, createTime: momentOf(clock()), updateTime: momentOf(clock()) }])
    kind('about').seedOnce(store, [{ id: 1, ...agreements }])
  })
}
