import type { PickedVideo } from '@/areas/videos'
import type { CalEvent } from '@/both/contract/calEvents'

export interface VideoValues {
  video?: PickedVideo
  /** Notes for the client. */
  notes: string
}

type Stored = Pick<CalEvent, 'videoSessionId' | 'title' | 'url' | 'description' | 'notes'>

export const videoValues = (stored?: Stored): VideoValues => ({
  video: stored?.videoSessionId
    ? {
        _id: stored.videoSessionId,
        name: stored.title,
        url: stored.url ?? '',
        description: stored.description,
      }
    : undefined,
  notes: stored?.notes ?? '',
})

/**
 * Returns the fields to store in an event. The fields include the address of the video, because clients watch the video
 * from the event.
 */
export const videoTask = ({ video, notes }: VideoValues) => ({
  videoSessionId: video!._id,
  title: video!.name,
  url: video!.url,
  description: video!.description,
  notes: notes.trim() ? notes : undefined,
})
