import { shallowRef } from 'vue'
import { callQuietly } from '@/core/connection'
import { isRole } from '@/core/whoAmI'
import { retryWhenOnline } from '@/kit/messages'

/** The tags of all videos, to filter by. */
export const videoTags = shallowRef<readonly string[]>([])

export const fetchVideoTags = async () => {
  try {
    videoTags.value = await callQuietly('getAllVideoSessionTags', '', [], 'or', isRole('client'))
  } catch (reason) {
    retryWhenOnline(reason, fetchVideoTags)
  }
}
