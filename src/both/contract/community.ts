import { z } from 'zod'
import { REACTION_KINDS } from '../groupRules'
import { calEventShape, cardioResult } from './calEvents'
import {
  added,
  day,
  done,
  id,
  idOf,
  list,
  mentioned,
  method,
  moment,
  publication,
  text,
  type Shape,
} from './define'
import { workoutCopy } from './workouts'

const contentOwner = z.enum(['professional', 'cols', 'clients', 'all'])
const tagsLogic = z.enum(['or', 'and'])

/** A program that the group trains by, from this day on. */
const groupProgram = z.looseObject({
  programId: z.string(),
  startDate: z.union([z.string(), moment]),
  addToCalendar: z.boolean().optional(),
  /** Of the older form: whether members may open it. */
  viewProgram: z.boolean().optional(),
  /** By this the members' calendars know it. */
  assignmentId: id.optional(),
  /** The professional id of whoever has given it. */
  by: id.optional(),
  /** The last day that was looked through: its tasks stand in the feed. */
  postedDay: day.optional(),
})
export type GroupProgram = Shape<typeof groupProgram>

/** A circle of clients, chosen by their tags, with a shared feed. */
export const communityGroupShape = z.looseObject({
  _id: idOf('CommunityGroups'),
  name: z.string(),
  description: z.string().optional(),
  imgId: z.string().nullish(),
  /** Of the team's owner. */
  owner: id,
  /** Ids or names; the trainers' own affair. */
  tags: z.union([z.literal('all'), z.array(z.string())]),
  tagsLogic: tagsLogic.optional(),
  /** The team members who look after it. */
  collaboratorId: z.array(id).optional(),
  permissions: z
    .looseObject({
      /** Who may publish in the feed. */
      contentOwner: contentOwner.optional(),
      /** Members may show their results. */
      clientPublications: z.boolean().optional(),
    })
    .optional(),
  /** Members may open the group's programs. */
  viewPrograms: z.boolean().optional(),
  /** Older groups hold a single one, without a list. */
  program: z.union([z.array(groupProgram), groupProgram]).optional(),
})
export type CommunityGroup = Shape<typeof communityGroupShape>

/** What somebody has put into the feed of a group. */
export const communityPostShape = z.looseObject({
  _id: idOf('CalEventsCommunity'),
  groupId: id,
  type: z.enum(['message', 'image', 'audio', 'workout', 'cardio', 'videoSession']),
  owner: id,
  createdAt: moment,
  comment: z.string().optional(),
  /** Of a photo the file's id with its extension, of a voice note the file's id. */
  content: z.string().optional(),
  /** Of a voice note, as 02:35. */
  duration: z.string().optional(),
  workout: workoutCopy.optional(),
  cardio: z
    .looseObject({
      title: z.string(),
      cardioText: z.string().optional(),
      activity: z.string().optional(),
    })
    .optional(),
  videoSession: z
    .looseObject({
      /** Of the library's video. */
      _id: z.string().optional(),
      name: z.string(),
      url: z.string().optional(),
      description: z.string().optional(),
    })
    .optional(),
  /** One workout of the library, not the day of a program. */
  workoutOnly: z.boolean().optional(),
  /** What it is planned for, with the moment that stands for that day. */
  day: day.optional(),
  date: moment.optional(),
  /** Of the day of a program: which of its tasks it is. */
  programTask: z.object({ programId: z.string(), id: z.string() }).optional(),
  /** Who has chosen which. */
  reactions: z.record(z.string(), z.array(id)).optional(),
  /** Members may share their results of it with the group. */
  clientPublications: z.boolean().optional(),
})
export type CommunityPost = Shape<typeof communityPostShape>

const groupId = idOf('CommunityGroups')
const postId = idOf('CalEventsCommunity')
const name = text(200)
const description = text(2000)
const trainers = list(idOf('Professionals'), 500)
/** Every client, or those with these tags. */
const tags = z.union([z.literal('all'), list(idOf('Tags'), 200)])

/** What may be edited, each part by itself. */
const groupContent = z
  .object({
    name,
    description,
    imgId: mentioned,
    tags,
    tagsLogic,
    collaboratorId: trainers,
    permissions: z.object({ contentOwner, clientPublications: z.boolean() }),
    viewPrograms: z.boolean(),
  })
  .partial()
export type GroupContent = Shape<typeof groupContent>

/** What the group held when the edit began; older ones name their tags by their names. */
const startOfEdit = groupContent.extend({
  tags: z.union([z.literal('all'), list(text(200), 200)]).optional(),
  permissions: z
    .object({ contentOwner: contentOwner.optional(), clientPublications: z.boolean().optional() })
    .optional(),
})

/** What is shared from the library: the server copies it. */
const shared = {
  comment: text(),
  groupId,
  /** With a day it stands on the members' calendars, too. */
  addToCalendar: z.boolean(),
}
const planned = { day: day.optional(), date: moment.optional() }

const newPost = z.discriminatedUnion('type', [
  z.object({ type: z.literal('message'), comment: text().min(1), groupId }),
  z.object({
    type: z.literal('image'),
    /** Of the file in `Images`, with its extension. */
    comment: z.object({ type: z.literal('photo'), id: text(100) }),
    groupId,
  }),
  /** Of the file in `VoiceNotes`. */
  z.object({ type: z.literal('audio'), comment: mentioned, groupId }),
  z.object({
    type: z.literal('workout'),
    ...shared,
    calEvent: z.object({ _id: idOf('Workouts'), ...planned }),
    workoutOnly: z.literal(true),
  }),
  z.object({
    type: z.literal('videoSession'),
    ...shared,
    calEvent: z.object({ _id: idOf('VideoSessions'), ...planned }),
  }),
])
export type NewPost = Shape<typeof newPost>

const reaction = z.enum(REACTION_KINDS)
const people = z.array(z.object({ name: z.string(), imgId: z.string().optional() }))

const figure = z.number().optional()
/** What a member has achieved, without the course of it. */
const groupResult = z.object({
  clientId: id,
  name: z.string(),
  imgId: z.string().optional(),
  shareWithGroup: z.boolean(),
  eventResult: z.object({
    _id: id,
    type: z.enum(['workout', 'cardio']),
    workout: workoutCopy.pick({ images: true, resultGeneral: true }).optional(),
    resultCardio: cardioResult.optional(),
  }),
})
export type GroupResult = Shape<typeof groupResult>

export const methods = {
  /** The groups that the client belongs to. */
  communityGroupsByClient: method('client', [], z.array(communityGroupShape.pick({ _id: true, name: true }))),
  addCommunityGroup: method(
    'owner',
    [
      z.object({
        name,
        description,
        imgId: mentioned.optional(),
        collaboratorId: trainers,
        tags,
        contentOwner,
        clientPublications: z.enum(['true', 'false']),
        logic: tagsLogic,
      }),
    ],
    id,
  ),
  /** With what the edit began with: of that, what is sent unchanged stays as others may have made it meanwhile. */
  updateCommunityGroup: method(
    'team',
    [z.object({ communityGroupId: groupId, communityGroup: groupContent, start: added(startOfEdit) })],
    done,
  ),
  /** With all that was posted there. */
  removeCommunityGroup: method('owner', [groupId], done),
  /** Gives a program to one group or to several, from a day on. Those that have it from that day are passed over. */
  addProgramToGroup: method(
    'team',
    [
      z.object({
        groupId: z.union([groupId, list(z.object({ _id: groupId }), 500).min(1)]),
        startDate: day,
        addToCalendar: z.boolean().optional(),
        programId: idOf('Programs'),
        /** Opens the programs of the group to its members; without it they stay as they are. */
        viewProgram: z.boolean().optional(),
      }),
    ],
    done,
  ),
  /**
   * Ends one program of a group, and takes what is still to come off the calendars. Without a program's id it ends
   * that of an older group, which has a single one. Gives those that remain.
   */
  removeProgramFromGroup: method(
    'team',
    [
      z.object({
        groupId,
        programId: idOf('Programs').optional(),
        startDate: z.union([text(40), moment]).optional(),
      }),
    ],
    z.union([z.array(groupProgram), z.literal(false)]),
  ),
  /** The client has seen what is new. */
  updatedGroupUnreadMessages: method('client', [z.object({ clientId: idOf('Clients'), groupId })], done),

  addCalEventCommunity: method('signedIn', [newPost], done),
  updateCalEventCommunity: method(
    'signedIn',
    [
      z.object({
        calEventCommunityId: postId,
        comment: text().min(1),
        type: communityPostShape.shape.type,
        groupId,
        /** The text that was changed. */
        start: added(text()),
      }),
    ],
    done,
  ),
  removeCalEventCommunity: method(
    'signedIn',
    [z.object({ _idCalEventCommunity: postId, _groupId: groupId })],
    done,
  ),
  /** The same once more takes it back. */
  addReactionToCalEventCommunity: method(
    'signedIn',
    [z.object({ calEventCommunityId: postId, reactionType: reaction })],
    done,
  ),
  /** Who has reacted how. */
  getReactionsUsers: method('signedIn', [postId], z.record(reaction, people)),
  /** What the members have achieved, the best first: for members only what was shown to the group. */
  getResultsCommunityGroupEvent: method(
    'signedIn',
    [z.object({ calEventsCommunityId: postId, type: z.enum(['workout', 'cardio']) })],
    z.object({
      allCalEvents: z.array(groupResult),
      average: z.object({
        time: z.object({ hours: z.number(), minutes: z.number(), seconds: z.number() }).optional(),
        ...{ rpe: figure, distance: figure, calories: figure },
      }),
    }),
  ),
  /** What stands on the client's own calendar for a post, if there is something. */
  calEventByClientFromCommunity: method(
    'client',
    [z.object({ groupId, calEventOrigin: postId })],
    calEventShape.pick({ _id: true, type: true, completed: true }).nullable(),
  ),
}

export const publications = {
  /** Of the team, whoever looks after them. */
  allCommunityGroups: publication('team', [], ['CommunityGroups']),
  /** Those that the client belongs to, with their trainers. */
  communityGroupsToClient: publication('client', [], ['CommunityGroups', 'Professionals']),
  /** The first members by name. */
  allClientsGroups: publication(
    'team',
    [z.object({ groupId, limit: added(z.int().min(1).max(20_000), 20) })],
    ['Clients'],
    ['membersCount'],
  ),
  /**
   * How many clients a rule selects: tags, how they combine, and else the group; without any, all clients. A
   * collaborator learns how many of them only others look after.
   */
  communityCounterClients: publication(
    'signedIn',
    [tags.nullable(), tagsLogic.nullable(), groupId.nullable()],
    [],
    ['communityCounterTags', 'clientsOfColleagues'],
  ),
  /** The names of a group's programs, and of those that follow. */
  getProgramsGroup: publication('signedIn', [groupId], ['Programs']),
  /** The newest posts of a group, newest first, with the names and photos of their authors. */
  allCalEventsCommunity: publication(
    'signedIn',
    [z.object({ groupId, limit: added(z.int().min(1).max(100_000), 30) })],
    ['CalEventsCommunity', 'Clients', 'Professionals'],
  ),
  /** For a member: a post with its group, and the exercises of its workout, also those within supersets. */
  calEventsCommunityById: publication(
    'client',
    [postId],
    ['CalEventsCommunity', 'CommunityGroups', 'Exercises', 'Images'],
  ),
}
