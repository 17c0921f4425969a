import { computed } from 'vue'
import { asSpoken } from '@/both/people'
import { sessionKey } from '@/core/session'
import { client, isRole, professional } from '@/core/whoAmI'

/** What the bars say of the person who is signed in. */
const own = computed(() => (isRole('client') ? client.value : professional.value))

export const userName = computed(() => asSpoken(own.value?.personalData?.name))
export const hasUnreadChat = computed(() => !!own.value?.notifications?.chat)
export const ownImageId = computed(
  () => client.value?.imgId ?? professional.value?.personalData?.images?.profileId,
)

/** Set by the referrals screen; until then the bars point at it. */
export const referralNotification = sessionKey<boolean>('referralNotification', { keep: 'device' })
export const showReferralNotif = computed(() => !referralNotification.value)
