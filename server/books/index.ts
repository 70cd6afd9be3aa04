/* Every record book; one line a book, sorted. */
export { default as asset } from './asset'
export { default as bill } from './bill'
export { default as diary } from './diary'
export { default as habit } from './habit'
export { default as memo } from './memo'
export { default as tarbar } from './tarbar'
export { default as target } from './target'
export { default as website } from './website'
