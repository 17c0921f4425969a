import { computed, ref } from 'vue'
import type { Client } from '@/both/contract/clients'
import { bodyMeasures, measureOf, measuresBodies } from './measures'

/** What a client's progress is made of, and the measure that is looked at. */
export const useShownMeasures = (client: () => Client | undefined) => {
  const checks = computed(() => client()?.evolution?.checks ?? [])
  const metrics = computed(() => (client()?.evolution?.metrics ?? []).map(measureOf))
  const measures = computed(() => [...metrics.value, ...(measuresBodies() ? bodyMeasures() : [])])
  const wanted = ref<string>()
  /** The first one, which is the weight, when none is wanted or the wanted one has gone. */
  const measure = computed(() => measures.value.find(({ id }) => id === wanted.value) ?? measures.value[0])
  const chosen = computed<string | undefined>({
    get: () => measure.value?.id,
    set: id => (wanted.value = id),
  })
  return { checks, metrics, measures, measure, chosen }
}
