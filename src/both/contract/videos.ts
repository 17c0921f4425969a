import { z } from 'zod'
import { added, done, idOf, keyOf, list, method, publication, text, type Shape } from './define'
import { envelope, saved, versionRead } from './library'
import { LONGEST_LIST } from './lists'

/** For every client, or for those who carry one of these tags. */
const ALL_CLIENTS = -1

export const videoSessionShape = z.looseObject({
  _id: idOf('VideoSessions'),
  name: z.string(),
  /** As typed; shown where it leads to a video site. */
  url: z.string(),
  description: z.string().optional(),
  /** In lower case. */
  tags: z.array(z.string()).optional(),
  visibility: z.union([z.literal(ALL_CLIENTS), z.array(z.string())]),
  thumbnailUrl: z.string().optional(),
  ...envelope,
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
/** What the edit began with: of that, what is sent unchanged stays as others may have made it meanwhile. */
const start = added(video)

const search = added(text(200), '')
const tagsWanted = added(tags, [])
const limit = added(z.int().min(0).max(5000), LONGEST_LIST)
const andOr = z.enum(['or', 'and'])

export const methods = {
  /** Both store the video where the owner's settings want it: the answer tells where. */
  addVideoSessionPrivate: method('team', [video], saved),
  addVideoSessionToValidate: method('team', [video], saved),
  updateVideoSession: method('team', [video, idOf('VideoSessions'), start], saved),
  updateVideoSessionReturnValidation: method('team', [video, idOf('VideoSessions'), start], saved),
  /** Changes what still waits. */
  updateVideoSessionToValidate: method('team', [video, idOf('ItemsToValidate'), start], done),
  validateVideoSession: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  removeVideoSession: method('team', [idOf('VideoSessions'), versionRead], done),
  /** The tags of the videos that match; the last says that a client asks, which the server knows. */
  getAllVideoSessionTags: method(
    'signedIn',
    [search, tagsWanted, andOr.optional(), z.boolean().optional()],
    z.array(z.string()),
  ),
}

export const publications = {
  /** What the name holds, how many at most, the tags, and whether one of them is enough. They come by their names. */
  allVideoSessions: publication(
    'team',
    [search, limit, tagsWanted, added(andOr, 'or')],
    ['VideoSessions'],
    ['VideoSessAllCount'],
  ),
  videoSessionsById: publication('team', [list(idOf('VideoSessions'), 500)], ['VideoSessions']),
  /** One by its id, else by its address, which is all that sessions keep of theirs. */
  videoSessionOfTask: publication('team', [text(2000), text(2000)], ['VideoSessions']),
  /** Those that the client may see. */
  videoSessionsClient: publication(
    'client',
    [search, limit, tagsWanted],
    ['VideoSessions'],
    ['VideoSessAllCount'],
  ),
  videoSessionsClientById: publication('client', [idOf('VideoSessions')], ['VideoSessions']),
}
