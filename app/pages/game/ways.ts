import type { GameKind } from '@model/books/game'
import { router } from '@/shell/router'

const modeOf = (id?: string) => (id ? 'edit' : 'add')

export const openGame = (kind: GameKind, id: string) => router.open(`/pages/game/${kind}Detail`, { id })
export const editGame = (kind: GameKind, id?: string) => router.open(`/pages/game/${kind}Edit`, { mode: modeOf(id), id })
export const openCharacters = (kind: GameKind, gameId: string) => router.open(`/pages/game/${kind}CharList`, { gameId })
export const editCharacter = (kind: GameKind, gameId: string, id?: string) =>
  router.open(`/pages/game/${kind}CharEdit`, { mode: modeOf(id), gameId, id })

/** The `remove` action of a record. */
export const removal = <T>(text: string, run: () => T) => ({ run, ask: { title: '确认删除', text }, stays: true, done: '已删除' })
