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

const keptInput = windowKey<{ owner: string; typed: object }>('onboarding')
export const forgetInput = () => keptInput.set(undefined)

/**
 * Fills in the answers that the server has stored, and the unsaved input from before a reload. Redirects to the home
 * page if the onboarding is already complete.
 */
export const resumeOnboarding = (typed: object, fill: (stored: Professional) => void) => {
  let owner: string | undefined
  watch(typed, () => owner && keptInput.set({ owner, typed: { ...typed } }))
  watch(professional, updateHBData, { immediate: true })
  const stop = watch(
    professional,
    stored => {
      if (!stored) return
      if (reachedStage(stored) === Infinity && stored.personalData?.phone)
        void router.replace({ name: homeOfRole() })
      else {
        fill(stored)
        owner = stored._id
        if (keptInput.value?.owner === owner) Object.assign(typed, keptInput.value.typed)
      }
      queueMicrotask(() => stop())
    },
    { immediate: true },
  )
}
