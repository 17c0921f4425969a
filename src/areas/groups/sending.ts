/** Sends posts to groups through the outbox (`core/outbox`), which keeps them on the device while offline. */
import type { SentMeta } from '@/both/contract/core'
import { photoToSend, recordToSend, type Writing } from '@/areas/messaging'
import type { NewPost } from '@/both/contract/community'
import { CommunityGroups } from '@/collections'
import { send, waitingAt, type FileToSend } from '@/core/outbox'
import { sessionKeys } from '@/core/session'
import { business, professional } from '@/core/whoAmI'

/** The unsent text for each group, by the id of the group. */
export const drafts = sessionKeys<string>('group-draft-', { keep: 'account', everywhere: true, isWork: true })

const placeOf = (groupId: string) => `group ${groupId}`
export const unsentPosts = (groupId: string) => waitingAt(placeOf(groupId))

const sendPost = (post: NewPost, files?: FileToSend[]) => {
  const { groupId } = post
  const to = CommunityGroups.findOne(groupId)?.name
  send({ place: placeOf(groupId), to, call: { name: 'addCalEventCommunity', args: [post] }, files })
}

/**
 * Returns the functions with which `Composer` sends posts to a group. `takesFiles` allows photos and voice notes, too.
 */
export const composerFor = (groupId: string, takesFiles: boolean): Writing => ({
  draft: drafts(groupId),
  sendText: comment => sendPost({ type: 'message', comment, groupId }),
  ...(takesFiles && {
    sendPhoto(photo) {
      const meta: SentMeta = { type: 'imageCommunity', professionalId: business.value?._id, groupId }
      const [comment, file] = photoToSend(photo, meta)
      sendPost({ type: 'image', comment, groupId }, [file])
    },
    sendVoiceNote: () =>
      recordToSend({ from: professional.value?._id, groupId }, ({ id: comment }, file) =>
        sendPost({ type: 'audio', comment, groupId }, [file]),
      ),
  }),
})
