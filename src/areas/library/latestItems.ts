import { shallowRef } from 'vue'

interface Item {
  readonly _id: string
  readonly removed?: boolean
}

/** What was saved while a list is open, the latest first: it stands on top until something else is looked for. */
export const latestItems = () => {
  const ids = shallowRef<readonly string[]>([])
  return {
    ids,
    keepInView: (id: string) => (ids.value = [id, ...ids.value.filter(other => other !== id)]),
    forget: () => (ids.value = []),
    /** For the publication that brings them, whatever the list looks for. */
    wanted: (): [string[]] | undefined => (ids.value.length ? [[...ids.value]] : undefined),
    onTop<Document extends Item>(saved: readonly Document[], found: readonly Document[]) {
      const latest = ids.value.flatMap(id => saved.find(({ _id, removed }) => _id === id && !removed) ?? [])
      return [...latest, ...found.filter(({ _id }) => !latest.some(item => item._id === _id))]
    },
  }
}
