import { computed } from 'vue'
import { fixCapitals } from '@/both/people'
import { sessionKey } from '@/core/session'
import { client, isRole, professional } from '@/core/whoAmI'

/** The user's own document, for the name, picture and unread marks in the bars. */
const own = computed(() => (isRole('client') ? client.value : professional.value))

export const userName = computed(() => fixCapitals(own.value?.personalData?.name))
export const hasUnreadChat = computed(() => !!own.value?.notifications?.chat)
export const ownImageId = computed(
  () => client.value?.imgId ?? professional.value?.personalData?.images?.profileId,
)

/** Whether the user has opened the referrals screen. Until then, the bars mark the link to that screen. */
export const referralNotification = sessionKey<boolean>('referralNotification', { keep: 'device' })
export const showReferralNotif = computed(() => !referralNotification.value)
