import {
  type GameKind,
  type ListName,
  type Records,
  type Shelf,
  picturesOf,
  readList,
  readRecord,
  withRecord,
  withoutRecord,
} from '@model/books/game'
import { groupBy } from '@model/group'
import { computed, watch } from 'vue'
import { clock } from '@/shell/clock'
import { dropPictures } from '@/shell/keptPictures'
import { areRows, definePhoneStores } from '@/use/definePhoneStore'
import { phoneReply } from '@/use/usePhoneForm'
import { useScreen } from '@/use/useScreen'

const isSound = (_: string, rows: unknown) => areRows(rows)
const SHELVES = { otome: definePhoneStores<Shelf>('otome_', isSound), mobile: definePhoneStores<Shelf>('mobile_', isSound) }

/** The games of one kind with their characters and journals, or only the named lists. */
export function useShelf(kind: GameKind, ...lists: ListName[]) {
  const kept = SHELVES[kind](...lists)
  const { onUnload } = useScreen()
  let writing: Promise<boolean> | undefined

  async function dropUnused(path: string) {
    await writing
    if (kept.state.value === 'ready' && !picturesOf(kept.data.value).has(path)) await dropPictures([path])
  }
  async function change(next: (shelf: Shelf) => Shelf) {
    let unused: string[] = []
    writing = kept.change((shelf) => {
      const changed = next(shelf)
      const used = picturesOf(changed)
      unused = [...picturesOf(shelf)].filter((path) => !used.has(path))
      return changed
    })
    const isWritten = await writing
    if (isWritten) void dropPictures(unused)
    return isWritten
  }

  const cast = computed(() => groupBy(kept.data.value.characters ?? [], ({ gameId }) => gameId))
  return {
    ...kept,
    games: computed(() => readList(kept.data.value, 'games')),
    charactersOf: (gameId = '') => readList({ characters: cast.value.get(gameId) }, 'characters'),
    /** Where the record of a form is stored. */
    placeOf: <L extends ListName>(list: L, id?: string) => ({
      change,
      find: (shelf: Shelf) => readRecord(shelf, list, id),
      put: (shelf: Shelf, form: Records[L]) => withRecord(shelf, kind, list, form, clock.now(), Math.random()),
    }),
    remove: (id: string) => phoneReply(change((shelf) => withoutRecord(shelf, id))),
    /** A picture is stored on the phone as soon as it is chosen. If no record uses it in the end, it is deleted. */
    followPicture(path: () => string) {
      watch(path, (_, old) => dropUnused(old))
      onUnload(() => void dropUnused(path()))
    },
  }
}

/** For a screen about one game. If another window has deleted the game, its records can still be shown. */
export function useGame(kind: GameKind, id = '') {
  const shelf = useShelf(kind)
  const game = computed(() => shelf.games.value.find((game) => game.id === id))
  return {
    ...shelf,
    game,
    characters: computed(() => shelf.charactersOf(id)),
  }
}
