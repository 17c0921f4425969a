import { shallowRef } from 'vue'

interface Item {
  readonly _id: string
  readonly removed?: boolean
}

/**
 * Shows the last saved items at the top of an open list until the user changes the search. The latest item is first.
 */
export const latestItems = () => {
  const ids = shallowRef<readonly string[]>([])
  return {
    ids,
    keepInView: (id: string) => (ids.value = [id, ...ids.value.filter(other => other !== id)]),
    forget: () => (ids.value = []),
    /**
     * The arguments for a subscription to the saved items. The list may not load these items, because it only loads
     * items that match the search.
     */
    wanted: (): [string[]] | undefined => (ids.value.length ? [[...ids.value]] : undefined),
    onTop<Document extends Item>(saved: readonly Document[], found: readonly Document[]) {
      const latest = ids.value.flatMap(id => saved.find(({ _id, removed }) => _id === id && !removed) ?? [])
      return [...latest, ...found.filter(({ _id }) => !latest.some(item => item._id === _id))]
    },
  }
}
