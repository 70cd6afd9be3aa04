const NAMES = 'p|br|b|strong|i|em|u|s|span|ul|ol|li'
/** The styles that the editor writes for lines and letters. Colours are missing, because they need another shade on a dark background. */
const MEASURE = '(?:font-size|line-height|text-align|margin-left): [\\w.]+'
const LOOK = ` style="${MEASURE}(?:; ${MEASURE})*;?"| data-list="check"| data-checked="(?:true|false)"`
const OTHER_TAG = new RegExp(`<(?!/?(?:${NAMES})>|(?:${NAMES})(?:${LOOK})>)`)

/**
 * Whether every tag in a stored HTML text is one of these few. Nothing in such a text can run, load anything or cover the page,
 * so it can be shown without the library that cleans all others.
 */
export const isHarmless = (html: string) => !OTHER_TAG.test(html)
