/** The filters for the list of assets. "" means that a filter isn't set. */
export const NO_FILTERS = { name: '', minAmount: '', maxAmount: '', status: '', category: '' }
export type AssetFilters = typeof NO_FILTERS
