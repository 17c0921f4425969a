import { ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import { router } from '@/core/routing'
import type { StepName } from './answers'

/**
 * The current step of the wizard. Each step has its own address, so the browser's "back" button opens the previous step
 * and does not leave the sign-up. `mayOpen` returns whether a step can be opened directly.
 */
export const useStepInAddress = (mayOpen: (name: StepName) => boolean) => {
  const route = useRoute()
  const { path } = route
  const stepOfAddress = () => (route.hash.slice(1) || 'account') as StepName
  const open = () => (mayOpen(stepOfAddress()) ? stepOfAddress() : 'account')
  const placeOf = (name: StepName) => ({ query: route.query, hash: name === 'account' ? '' : `#${name}` })

  const step = ref<StepName>(open())
  if (step.value !== stepOfAddress()) void router.replace(placeOf('account'))
  watch(step, name => {
    if (name === stepOfAddress()) return
    const place = placeOf(name)
    if (history.state?.back === router.resolve(place).fullPath) router.back()
    else void router.push(place)
  })
  watch(
    () => route.hash,
    () => route.path === path && (step.value = open()),
  )
  return step
}
