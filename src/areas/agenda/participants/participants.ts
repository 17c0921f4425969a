import type { Choice } from '@/areas/sharing'
import { Tags } from '@/collections'

/** The clients of a session or a reminder, as the server takes them: it finds also those whom no list has shown. */
export const sentParticipants = ({ by, people, allBut, tags }: Choice) =>
  by === 'tags'
    ? { participants: [], clientsTag: Tags.find({ name: { $in: tags } }).map(({ _id }) => _id) }
    : { participants: people.map(({ _id }) => _id), inverseSearch: allBut }
