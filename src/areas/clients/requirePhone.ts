import { watch } from 'vue'
import { go } from '@/core/routing'
import { isRole, professional } from '@/core/whoAmI'

/** A trainer without a phone number has not completed the profile, and is sent back to the profile wizard. */
export const requirePhone = () => {
  watch(
    () => (isRole('professional') ? professional.value : undefined),
    own => {
      if (!own || own.personalData?.phone) return
      const isHeavy = own.registerInfo?.registerType === 'B'
      void go(isHeavy ? 'completeProfileProfessionalsHeavy' : 'completeProfileProfessionals')
    },
    { immediate: true },
  )
}
