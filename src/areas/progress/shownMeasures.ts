import { computed, ref, useTemplateRef } from 'vue'
import type { Client } from '@/both/contract/clients'
import { useOpenedDocument } from '@/kit/forms'
import { bodyMeasures, measureOf, recordsBodyMeasures } from './measures'

/**
 * Returns the records and measures of a client, and the measure that the chart shows. The component needs an element
 * with `ref="chart"`, which is scrolled into view when the user chooses a measure.
 */
export const useShownMeasures = (client: () => Client | undefined) => {
  const checks = computed(() => client()?.evolution?.checks ?? [])
  const metrics = computed(() => (client()?.evolution?.metrics ?? []).map(measureOf))
  const measures = computed(() => [...metrics.value, ...(recordsBodyMeasures() ? bodyMeasures() : [])])
  const chosenId = ref<string>()
  const chart = useTemplateRef<HTMLElement>('chart')
  const chosenMeasure = useOpenedDocument(
    () => chosenId.value,
    wantedId => measures.value.find(({ id }) => id === wantedId),
  )
  /** The measure in the chart: the chosen measure or, by default, the first measure. */
  const measure = computed(() => chosenMeasure.value ?? measures.value[0])
  const chosen = computed<string | undefined>({
    get: () => measure.value?.id,
    set(id) {
      chosenId.value = id
      // Scroll to the chart, because it may be far above the table in which the user chooses a measure on phones.
      if (id) chart.value?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
    },
  })
  return { checks, metrics, measures, measure, chosen }
}
