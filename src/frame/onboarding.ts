import { watch } from 'vue'
import { go } from '@/core/routing'
import { isRole, professional } from '@/core/whoAmI'

/** Sends professionals who have not finished the onboarding back to it. */
export const resumeOnboarding = () => {
  watch(
    () => (isRole('professional') ? professional.value?.registerInfo : undefined),
    info => {
      if (info?.registerStage === undefined || info.registerStage === null) return
      void go(
        info.registerType === 'B' ? 'completeProfileProfessionalsHeavy' : 'completeProfileProfessionals',
      )
    },
    { immediate: true },
  )
}
