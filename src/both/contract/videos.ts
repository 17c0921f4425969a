import { z } from 'zod'
import { addedLater, done, idOf, keyOf, list, method, publication, text, type Shape } from './define'
import { itemFields, saved, versionRead } from './library'
import { LONGEST_LIST } from './lists'

/**
 * The value of `visibility` if all clients can see the video. Otherwise, `visibility` is a list of tags, and clients
 * need one of them.
 */
const ALL_CLIENTS = -1

export const videoSessionShape = z.looseObject({
  _id: idOf('VideoSessions'),
  name: z.string(),
  /** The address of the video, as typed. Pages only show the video if the address leads to a video site. */
  url: z.string(),
  description: z.string().optional(),
  /** The tags are in lower case. */
  tags: z.array(z.string()).optional(),
  visibility: z.union([z.literal(ALL_CLIENTS), z.array(z.string())]),
  thumbnailUrl: z.string().optional(),
  ...itemFields,
})
export type VideoSession = Shape<typeof videoSessionShape>

const tags = list(text(100), 100)
const video = z.object({
  name: text(200),
  url: text(2000),
  description: text(),
  tags,
  visibility: z.union([z.literal(ALL_CLIENTS), list(keyOf('Tags', 'name', 100), 100)]),
})
export type VideoContent = Shape<typeof video>
/** The video as it was when the user began to edit it. Needed to merge changes by other users. */
const start = addedLater(video)

const search = addedLater(text(200), '')
const tagsWanted = addedLater(tags, [])
const limit = addedLater(z.int().min(0).max(5000), LONGEST_LIST)
const andOr = z.enum(['or', 'and'])

export const methods = {
  /** Both methods save the video in the library or, if the owner has to approve it, submit it for approval. */
  addVideoSessionPrivate: method('team', [video], saved),
  addVideoSessionToValidate: method('team', [video], saved),
  updateVideoSession: method('team', [video, idOf('VideoSessions'), start], saved),
  updateVideoSessionReturnValidation: method('team', [video, idOf('VideoSessions'), start], saved),
  /** Changes a video that waits for approval. */
  updateVideoSessionToValidate: method('team', [video, idOf('ItemsToValidate'), start], done),
  validateVideoSession: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  removeVideoSession: method('team', [idOf('VideoSessions'), versionRead], done),
  /** Returns the tags of the videos that match the search. The server ignores the last argument. */
  getAllVideoSessionTags: method(
    'signedIn',
    [search, tagsWanted, andOr.optional(), z.boolean().optional()],
    z.array(z.string()),
  ),
}

export const publications = {
  /**
   * The videos of the library, sorted by name. Arguments: a part of the name, the maximum number, the tags, and whether
   * a video needs one or all of them.
   */
  allVideoSessions: publication(
    'team',
    [search, limit, tagsWanted, addedLater(andOr, 'or')],
    ['VideoSessions'],
    ['VideoSessAllCount'],
  ),
  videoSessionsById: publication('team', [list(idOf('VideoSessions'), 500)], ['VideoSessions']),
  /** The video of a task. Arguments: the id and the address of the video. Sessions only store the address. */
  videoSessionOfTask: publication('team', [text(2000), text(2000)], ['VideoSessions']),
  /** The videos that the client may see. */
  videoSessionsClient: publication(
    'client',
    [search, limit, tagsWanted],
    ['VideoSessions'],
    ['VideoSessAllCount'],
  ),
  videoSessionsClientById: publication('client', [idOf('VideoSessions')], ['VideoSessions']),
}
