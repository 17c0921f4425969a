import { z } from 'zod'
import { id, idOf, method, publication, type Shape } from './define'
import { workoutCopy } from './workouts'

/** A circle of clients, chosen by their tags, with a shared feed. */
export const communityGroupShape = z.looseObject({
  _id: idOf('CommunityGroups'),
  name: z.string(),
  description: z.string().optional(),
  /** Of the team's owner. */
  owner: id,
  /** Ids or names. */
  tags: z.union([z.literal('all'), z.array(z.string())]),
  tagsLogic: z.enum(['or', 'and']).optional(),
  /** The team members who look after it. */
  collaboratorId: z.array(id).optional(),
  permissions: z
    .looseObject({
      /** Who may publish in the feed. */
      contentOwner: z.enum(['professional', 'cols', 'clients', 'all']).optional(),
      clientPublications: z.boolean().optional(),
    })
    .optional(),
})
export type CommunityGroup = Shape<typeof communityGroupShape>

/** What somebody has put into the feed of a group. */
export const communityPostShape = z.looseObject({
  _id: idOf('CalEventsCommunity'),
  groupId: id,
  type: z.enum(['message', 'image', 'audio', 'workout', 'cardio', 'videoSession']),
  owner: id,
  createdAt: z.date(),
  comment: z.string().optional(),
  workout: workoutCopy.optional(),
  cardio: z
    .looseObject({
      title: z.string(),
      cardioText: z.string().optional(),
      activity: z.string().optional(),
    })
    .optional(),
  /** One workout of the library, not the day of a program. */
  workoutOnly: z.boolean().optional(),
  date: z.date().optional(),
  /** Who has chosen which. */
  reactions: z.record(z.string(), z.array(id)).optional(),
  /** Members may share their results of it with the group. */
  clientPublications: z.boolean().optional(),
})
export type CommunityPost = Shape<typeof communityPostShape>

export const methods = {
  /** The groups that the client belongs to. */
  communityGroupsByClient: method('client', [], z.array(communityGroupShape)),
}

export const publications = {
  /** For a member: a post with its group, and the exercises of its workout, also those within supersets. */
  calEventsCommunityById: publication(
    'client',
    [idOf('CalEventsCommunity')],
    ['CalEventsCommunity', 'CommunityGroups', 'Exercises', 'Images'],
  ),
}
