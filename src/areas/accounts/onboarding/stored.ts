import { computed, watch } from 'vue'
import type { Professional, SentMeta } from '@/both/contract/core'
import { storedFileLink } from '@/collections'
import { windowKey } from '@/core/session'
import { updateHBData } from '@/frame/integrations'
import { subscribe } from '@/core/connection'
import { homeOfRole, router } from '@/core/routing'
import { professional } from '@/core/whoAmI'
import { profilePhotoImgId } from './theme'

/** How far the onboarding has come; after its end all is known. */
export const reachedStage = ({ registerInfo }: Professional) =>
  Number(registerInfo?.registerStage ?? Infinity)

/** The whole number as the phone input takes it. */
export const storedPhone = ({ personalData }: Professional) =>
  personalData?.phone ? `${personalData.dialCode ?? ''}${personalData.phone}` : ''

const kept = windowKey<{ owner: string; typed: object }>('onboarding')
export const forgetTyped = () => kept.set(undefined)

/**
 * Fills the wizard once: what comes back from its own saves must not touch what is being typed, and a reload must not
 * take what was typed since the last of them. Whoever comes back after its end is led home, unless the phone number is
 * missing.
 */
export const resumeOnce = (typed: object, fill: (stored: Professional) => void) => {
  let owner: string | undefined
  watch(typed, () => owner && kept.set({ owner, typed: { ...typed } }))
  subscribe('profLogo')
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
        if (kept.value?.owner === owner) Object.assign(typed, kept.value.typed)
      }
      queueMicrotask(() => stop())
    },
    { immediate: true },
  )
}

export const photoMeta = computed<SentMeta>(() => ({
  professionalId: professional.value?._id,
  type: 'profilePhoto',
  team: professional.value?.subscriptionData?.teamProfessional ?? professional.value?._id,
}))
export const photoLink = computed(() =>
  profilePhotoImgId.value ? storedFileLink('Images', profilePhotoImgId.value) : undefined,
)
