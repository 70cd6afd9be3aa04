const NAMES = 'p|br|b|strong|i|em|u|s|span|ul|ol|li'
/** What the editor says of lines and letters, but for colours, which need another ink on dark paper. */
const MEASURE = '(?:font-size|line-height|text-align|margin-left): [\\w.]+'
const LOOK = ` style="${MEASURE}(?:; ${MEASURE})*;?"| data-list="check"| data-checked="(?:true|false)"`
const OTHER_TAG = new RegExp(`<(?!/?(?:${NAMES})>|(?:${NAMES})(?:${LOOK})>)`)

/**
 * Whether each "<" of a stored HTML begins one of these few tags: nothing in such a text can run, load or lie over the
 * page, and it may be shown without the library that cleans all others.
 */
export const isHarmless = (html: string) => !OTHER_TAG.test(html)
