import type { PeopleSelection } from '@/areas/sharing'
import { Tags } from '@/collections'

/**
 * Converts the chosen clients to arguments of a call. The server finds the clients for "all but …" and for tags,
 * because the page has not loaded all clients.
 */
export const sentParticipants = ({ by, people, allBut, tags }: PeopleSelection) =>
  by === 'tags'
    ? { participants: [], clientsTag: Tags.find({ name: { $in: tags } }).map(({ _id }) => _id) }
    : { participants: people.map(({ _id }) => _id), inverseSearch: allBut }
