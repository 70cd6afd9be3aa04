import { expect, test } from 'vitest'
import { pathFromWidgetRaw, widgetTarget } from './widgetAddress'

const read = (raw: string) => widgetTarget(pathFromWidgetRaw(raw))
const link = (path: string, more = '') => `vidodezizo://widget/open?path=${encodeURIComponent(path)}${more}`

test.each([
  [
    'a screen with its query',
    link('/pages/habit/habitDetail?id=12&day=2026-03-14'),
    '/pages/habit/habitDetail',
    { id: '12', day: '2026-03-14' },
  ],
  ['a tab, with the later of two values', link('/pages/nav/me', '&path=%2Fpages%2Fnav%2Fmatter'), '/pages/nav/matter', {}],
  ['a value that contains "="', 'vidodezizo://widget/open?path=/pages/drink/addDrink&x=a=b', '/pages/drink/addDrink', {}],
])('a widget link opens %s', (_, raw, route, params) => expect(read(raw)).toEqual({ route, params }))

test.each([
  ['another link', 'https://example.com/?path=/pages/nav/me'],
  ['a damaged one', 'vidodezizo://widget/open?path=/pages/nav/me&section=%E4%'],
  ['an unknown screen', link('/pages/nav/other')],
  ["a screen that isn't a page", link('/my-components/webview/webview?url=example.com')],
  ['the lock', link('/pages/common/lock')],
  ['HTML for an editor', link('/pages/diary/addDiaryFinal?content=<img src=x>')],
  ['a record', link('/pages/bill/addBill?bill={"money":1}')],
  ['a long text', link(`/pages/website/addWebsite?info=${'a'.repeat(65)}`)],
  ['a section that is more than a name', link('/pages/nav/matter', '&section=%3Cb%3E')],
])('a widget link opens nothing for %s', (_, raw) => expect(read(raw)).toBeUndefined())
