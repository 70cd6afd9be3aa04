import { tiles } from '@model/tiles'
import type { Address } from '@/pages'

/** The screen that each tile of the home grid opens. 生理期 opens a wizard until a cycle is recorded. */
export const tilePages = new Map<string, Address>(tiles.map(([, name, , , screen]) => [name, `/pages/${screen}`]))
export const CYCLE_LIST = '/pages/auntie/listAuntie'
