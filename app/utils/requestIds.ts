/**
 * Joins four random 32-bit numbers with hyphens into one practically unique id.
 */
export const newRequestId = () => crypto.getRandomValues(new Uint32Array(4)).join('-')
