import { computed, watch } from 'vue'
import type { Professional, SentMeta } from '@/both/contract/core'
import { storedFileLink } from '@/collections'
import { updateHBData } from '@/frame/integrations'
import { subscribe } from '@/core/connection'
import { professional } from '@/core/whoAmI'
import { profilePhotoImgId } from './theme'

/** How far the onboarding has come; after its end nothing counts as reached. */
export const reachedStage = ({ registerInfo }: Professional) => Number(registerInfo?.registerStage ?? 0)

/** The whole number as the phone input takes it. */
export const storedPhone = ({ personalData }: Professional) =>
  personalData?.phone ? `${personalData.dialCode ?? ''}${personalData.phone}` : ''

/** Fills the wizard once: what comes back from its own saves must not touch what is being typed. */
export const resumeOnce = (fill: (stored: Professional) => void) => {
  subscribe('profLogo')
  watch(professional, updateHBData, { immediate: true })
  const stop = watch(
    professional,
    stored => {
      if (!stored) return
      fill(stored)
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
