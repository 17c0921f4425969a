import { computed, reactive, ref, watch } from 'vue'
import { Exercises } from '@/collections'
import { subscribe } from '@/core/connection'
import { getLang } from '@/core/helpers/lang'
import { sessionKey } from '@/core/session'
import { business, professional } from '@/core/whoAmI'
import { latestExercises } from './openers'

const PAGE = 24

/** Whether to include the platform's own exercises. Undefined: the preferences of the business decide. */
const itemsPublic = sessionKey<boolean>('itemsPublic')

/** The exercise tags that users can choose from. All members of a team have the same tags. */
export const exerciseTags = computed(
  () => professional.value?.exerciseTags ?? business.value?.exerciseTags ?? [],
)

/** The state of a list of exercises: its filters and the exercises found. `showMore` loads the next page. */
export const useExerciseSearch = () => {
  const search = ref('')
  const tags = ref<string[]>([])
  const andOr = ref<'or' | 'and'>('or')
  const itemsLimit = ref(PAGE)
  const includesPublic = computed({
    get: () => itemsPublic.value ?? !!business.value?.preferences?.library?.senvaraContent,
    set: wanted => itemsPublic.set(wanted),
  })
  watch([search, tags, andOr, includesPublic], () => (itemsLimit.value = PAGE))

  const subscription = subscribe('allExercises', () => [
    itemsLimit.value,
    search.value.trim().slice(0, 200),
    includesPublic.value,
    tags.value,
    andOr.value,
    getLang(),
  ])
  latestExercises.forget()
  watch([search, tags, andOr, includesPublic], latestExercises.forget)
  const latest = subscribe('exercisesById', latestExercises.wanted)
  const found = computed(() => subscription.find(Exercises))
  const exercises = computed(() => latestExercises.onTop(latest.find(Exercises), found.value))
  return reactive({
    search,
    tags,
    andOr,
    includesPublic,
    isFiltered: computed(() => !!search.value.trim() || tags.value.length > 0),
    exercises,
    ready: computed(() => subscription.ready),
    error: computed(() => subscription.error),
    hasMore: computed(() => subscription.count('allExercisesCount') > found.value.length),
    showMore: () => (itemsLimit.value += PAGE),
  })
}
