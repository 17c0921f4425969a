import { computed } from 'vue'
import { subscribe } from '@/core/connection'
import { useOpenedDocument } from '@/kit/forms'
import { agendaItem, type AgendaItemRef } from '../agendaItem'

/** Loads one agenda item with all its details, including participants. */
export const useItem = (wanted: () => AgendaItemRef | undefined) => {
  const session = subscribe('liveSessionById', () => {
    const { type, _id } = wanted() ?? {}
    return type === 'liveSession' ? [_id] : undefined
  })
  const other = subscribe('agendaItemById', () => {
    const { type, _id } = wanted() ?? {}
    return type && type !== 'liveSession' ? [{ [type]: _id }] : undefined
  })
  const source = computed(() => (wanted()?.type === 'liveSession' ? session : other))
  return {
    item: useOpenedDocument(wanted, agendaItem),
    isReady: computed(() => source.value.ready),
    error: computed(() => source.value.error),
  }
}
