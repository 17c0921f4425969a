import { shallowRef } from 'vue'

interface Item {
  readonly _id: string
  readonly removed?: boolean
}

/** Keeps items that were just saved at the top of an open list, the latest first, until the user changes the search. */
export const latestItems = () => {
  const ids = shallowRef<readonly string[]>([])
  return {
    ids,
    keepInView: (id: string) => (ids.value = [id, ...ids.value.filter(other => other !== id)]),
    forget: () => (ids.value = []),
    /**
     * The arguments of a subscription that loads the saved items, because they may not match the search of the list.
     */
    wanted: (): [string[]] | undefined => (ids.value.length ? [[...ids.value]] : undefined),
    onTop<Document extends Item>(saved: readonly Document[], found: readonly Document[]) {
      const latest = ids.value.flatMap(id => saved.find(({ _id, removed }) => _id === id && !removed) ?? [])
      return [...latest, ...found.filter(({ _id }) => !latest.some(item => item._id === _id))]
    },
  }
}
