/** What narrows the list of assets; "" is unset. */
export const NO_FILTERS = { name: '', minAmount: '', maxAmount: '', status: '', category: '' }
export type AssetFilters = typeof NO_FILTERS
