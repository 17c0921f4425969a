import { watch } from 'vue'
import { go } from '@/core/routing'
import { isRole, professional } from '@/core/whoAmI'

/** Sends trainers without a phone number to the profile wizard, because they have not completed it. */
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
