import { computed, onScopeDispose, ref, watch } from 'vue'
import { plainText } from '@/both/plainText'

export interface Option<Value> {
  value: Value
  label: string
  /** A second line in smaller text. The search also finds options by this text. */
  hint?: string
  disabled?: boolean
  /** The CSS class that sets the color of a dot before the label. */
  dot?: string
}

/** The parts of `OptionList` that are used by the control with the focus. */
export interface ListHandle {
  id: string
  activeId?: string
  /** Returns whether the key was handled. */
  handleKey: (event: KeyboardEvent, typesText?: boolean) => boolean
}

/** Returns the options that match the typed text, usually from the server. */
export type SearchOptions<Value> = (text: string) => Promise<readonly Option<Value>[]>

/** In ms. The time between the last key and the search on the server. */
const SEARCH_DELAY = 250

const useServerOptions = <Value>(text: () => string, search: () => SearchOptions<Value> | undefined) => {
  const results = ref<readonly Option<Value>[]>()
  const state = ref<'ready' | 'searching' | 'failed'>('ready')
  let latest = 0
  let waiting: ReturnType<typeof setTimeout> | undefined

  const load = async (wanted: string, number: number) => {
    const answer = await search()!(wanted).catch(() => undefined)
    if (number !== latest) return
    results.value = answer
    state.value = answer ? 'ready' : 'failed'
  }

  watch(
    text,
    (wanted, before) => {
      if (!search()) return
      const number = ++latest
      state.value = 'searching'
      clearTimeout(waiting)
      waiting = setTimeout(() => load(wanted, number), before === undefined ? 0 : SEARCH_DELAY)
    },
    { immediate: true },
  )
  onScopeDispose(() => {
    latest++
    clearTimeout(waiting)
  })
  return { results, state }
}

/** Returns the options that contain the typed text. If there is a `search`, returns the results of `search` instead. */
export const useFoundOptions = <Value>(
  text: () => string,
  options: () => readonly Option<Value>[],
  search: () => SearchOptions<Value> | undefined = () => undefined,
) => {
  const { results, state } = useServerOptions(text, search)
  const prepared = computed(() =>
    options().map(option => ({ option, text: plainText(`${option.label}\n${option.hint ?? ''}`) })),
  )
  const found = computed(() => {
    if (search()) return (results.value as readonly Option<Value>[] | undefined) ?? []
    const wanted = plainText(text().trim())
    return wanted
      ? prepared.value.filter(each => each.text.includes(wanted)).map(({ option }) => option)
      : options()
  })
  return { found, state }
}
