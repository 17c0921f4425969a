import type { Choice } from '@/areas/sharing'
import { Tags } from '@/collections'

/**
 * Converts chosen clients to the arguments of a call. The server resolves "all but …" and tags, because the page has
 * not loaded all clients.
 */
export const sentParticipants = ({ by, people, allBut, tags }: Choice) =>
  by === 'tags'
    ? { participants: [], clientsTag: Tags.find({ name: { $in: tags } }).map(({ _id }) => _id) }
    : { participants: people.map(({ _id }) => _id), inverseSearch: allBut }
