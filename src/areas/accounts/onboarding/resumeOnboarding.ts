/**
 * Restores the onboarding wizard of trainers after a reload or a later visit. Each finished step is stored by the
 * server, and unsaved input is kept in this browser window.
 */
import { watch } from 'vue'
import type { Professional } from '@/both/contract/core'
import { windowKey } from '@/core/session'
import { updateHBData } from '@/frame/integrations'
import { homeOfRole, router } from '@/core/routing'
import { professional } from '@/core/whoAmI'

/** Returns the number of finished steps. Infinity once the onboarding is complete. */
export const reachedStage = ({ registerInfo }: Professional) =>
  Number(registerInfo?.registerStage ?? Infinity)

/** Returns the phone number with its country code, in the format of `PhoneInput`. */
export const storedPhone = ({ personalData }: Professional) =>
  personalData?.phone ? `${personalData.dialCode ?? ''}${personalData.phone}` : ''

type Answers = Record<string, string | undefined>
interface KeptInput {
  owner: string
  typed: Answers
  /**
   * The typed answers that the server has stored. They are not restored, because the user may have changed them on
   * another device since.
   */
  stored?: Answers
}
const keptInput = windowKey<KeptInput>('onboarding')
export const forgetInput = () => keptInput.set(undefined)

const isComplete = (own: Professional) => reachedStage(own) === Infinity && !!own.personalData?.phone

/**
 * Fills in the answers that the server has stored, and the unsaved input from before a reload. Redirects to the home
 * page if the onboarding is already complete. `answersOf` returns the stored answers.
 */
export const resumeOnboarding = <Typed extends Answers>(
  typed: Typed,
  answersOf: (own: Professional) => Partial<Typed>,
) => {
  let owner: string | undefined
  const stored: Answers = { ...typed }
  watch([typed, professional], () => {
    const own = professional.value
    if (!owner || !own || isComplete(own)) return
    for (const [field, answer] of Object.entries(answersOf(own)))
      if (answer === typed[field]) stored[field] = answer
    keptInput.set({ owner, typed: { ...typed }, stored })
  })
  watch(professional, updateHBData, { immediate: true })
  const stop = watch(
    professional,
    own => {
      if (!own) return
      if (isComplete(own)) void router.replace({ name: homeOfRole() })
      else {
        owner = own._id
        const kept = keptInput.value?.owner === owner ? keptInput.value : undefined
        const unsaved = Object.entries(kept?.typed ?? {}).filter(
          ([field, answer]) => answer !== kept?.stored?.[field],
        )
        Object.assign(typed, answersOf(own), Object.fromEntries(unsaved))
      }
      queueMicrotask(() => stop())
    },
    { immediate: true },
  )
}
