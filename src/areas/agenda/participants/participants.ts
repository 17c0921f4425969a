import type { PeopleSelection } from '@/areas/sharing'
import { Tags } from '@/collections'

/** Returns the id of the first client who is chosen by name. */
export const firstNamedClient = ({ by, people, allBut }: PeopleSelection) =>
  by === 'names' && !allBut ? people[0]?._id : undefined

/**
 * Converts the chosen clients to arguments of a call. The server finds the clients for "all but …" and for tags,
 * because the page has not loaded all clients.
 */
export const sentParticipants = ({ by, people, allBut, tags }: PeopleSelection) =>
  by === 'tags'
    ? { participants: [], clientsTag: Tags.find({ name: { $in: tags } }).map(({ _id }) => _id) }
    : { participants: people.map(({ _id }) => _id), inverseSearch: allBut }
