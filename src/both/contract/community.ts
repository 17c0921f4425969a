import { z } from 'zod'
import { REACTION_KINDS } from '../groupRules'
import { calEventShape, cardioResult } from './calEvents'
import {
  addedLater,
  day,
  done,
  id,
  idOf,
  list,
  referenceId,
  method,
  moment,
  publication,
  text,
  type Shape,
} from './define'
import { workoutCopy } from './workouts'

const contentOwner = z.enum(['professional', 'cols', 'clients', 'all'])
const tagsLogic = z.enum(['or', 'and'])

/** A program for the members of a group, from a start day on. */
const groupProgram = z.looseObject({
  programId: z.string(),
  startDate: z.union([z.string(), moment]),
  addToCalendar: z.boolean().optional(),
  /** In older groups: whether members may open the program. */
  viewProgram: z.boolean().optional(),
  /** Identifies the program on the members' calendars. */
  assignmentId: id.optional(),
  /** The professional id of the person who gave the program to the group. */
  by: id.optional(),
  /** The last day whose tasks were already posted in the feed. */
  postedDay: day.optional(),
})
export type GroupProgram = Shape<typeof groupProgram>

/** A group of clients, selected by their tags, with a shared feed. */
export const communityGroupShape = z.looseObject({
  _id: idOf('CommunityGroups'),
  name: z.string(),
  description: z.string().optional(),
  imgId: z.string().nullish(),
  /** The professional id of the team's owner. */
  owner: id,
  /** The ids or names of the tags. Never sent to clients. */
  tags: z.union([z.literal('all'), z.array(z.string())]),
  tagsLogic: tagsLogic.optional(),
  /** The team members who train the group. */
  collaboratorId: z.array(id).optional(),
  permissions: z
    .looseObject({
      /** The roles that may publish in the feed: see `mayPublish`. */
      contentOwner: contentOwner.optional(),
      /** Whether members may share their results with the group. */
      clientPublications: z.boolean().optional(),
    })
    .optional(),
  /** Whether members may open the group's programs. */
  viewPrograms: z.boolean().optional(),
  /** Older groups have a single program instead of a list. */
  program: z.union([z.array(groupProgram), groupProgram]).optional(),
})
export type CommunityGroup = Shape<typeof communityGroupShape>

/** A post in the feed of a group. */
export const communityPostShape = z.looseObject({
  _id: idOf('CalEventsCommunity'),
  groupId: id,
  type: z.enum(['message', 'image', 'audio', 'workout', 'cardio', 'videoSession']),
  owner: id,
  createdAt: moment,
  comment: z.string().optional(),
  /** The id of the file. The id of a photo includes the file's extension. */
  content: z.string().optional(),
  /** The length of a voice note, such as 02:35. */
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
      /** The id of the video in the library. */
      _id: z.string().optional(),
      name: z.string(),
      url: z.string().optional(),
      description: z.string().optional(),
    })
    .optional(),
  /** Whether the post contains a workout of the library, not a task of a program. */
  workoutOnly: z.boolean().optional(),
  /** The day for which the post is planned. `date` is a moment on this day. */
  day: day.optional(),
  date: moment.optional(),
  /** The program's task from which the post was created. */
  programTask: z.object({ programId: z.string(), id: z.string() }).optional(),
  /** The ids of the people who chose each reaction. */
  reactions: z.record(z.string(), z.array(id)).optional(),
  /** Whether members may share their results of this post with the group. */
  clientPublications: z.boolean().optional(),
})
export type CommunityPost = Shape<typeof communityPostShape>

const groupId = idOf('CommunityGroups')
const postId = idOf('CalEventsCommunity')
const name = text(200)
const description = text(2000)
const trainers = list(idOf('Professionals'), 500)
/** All clients, or the clients with these tags. */
const tags = z.union([z.literal('all'), list(idOf('Tags'), 200)])

/** The fields of a group that can be edited. Missing fields stay unchanged. */
const groupContent = z
  .object({
    name,
    description,
    imgId: referenceId,
    tags,
    tagsLogic,
    collaboratorId: trainers,
    permissions: z.object({ contentOwner, clientPublications: z.boolean() }),
    viewPrograms: z.boolean(),
  })
  .partial()
export type GroupContent = Shape<typeof groupContent>

/**
 * The group as it was when the user began to edit it. Older groups contain the names of their tags instead of the ids.
 */
const startOfEdit = groupContent.extend({
  tags: z.union([z.literal('all'), list(text(200), 200)]).optional(),
  permissions: z
    .object({ contentOwner: contentOwner.optional(), clientPublications: z.boolean().optional() })
    .optional(),
})

/** For a post with a workout or a video of the library. The server copies the item into the post. */
const shared = {
  comment: text(),
  groupId,
  /** Whether to add the item to the members' calendars, too. */
  addToCalendar: z.boolean(),
}
const planned = { day: day.optional(), date: moment.optional() }

const newPost = z.discriminatedUnion('type', [
  z.object({ type: z.literal('message'), comment: text().min(1), groupId }),
  z.object({
    type: z.literal('image'),
    /** The id of the file in `Images`, with its extension. */
    comment: z.object({ type: z.literal('photo'), id: text(100) }),
    groupId,
  }),
  /** `comment` is the id of the file in `VoiceNotes`. */
  z.object({ type: z.literal('audio'), comment: referenceId, groupId }),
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
/** A member's result, without the details of each exercise. */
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
  /** Returns the groups to which the client belongs. */
  communityGroupsByClient: method('client', [], z.array(communityGroupShape.pick({ _id: true, name: true }))),
  addCommunityGroup: method(
    'owner',
    [
      z.object({
        name,
        description,
        imgId: referenceId.optional(),
        collaboratorId: trainers,
        tags,
        contentOwner,
        clientPublications: z.enum(['true', 'false']),
        logic: tagsLogic,
      }),
    ],
    id,
  ),
  /** `start` is the group as it was when the user began to edit it. */
  updateCommunityGroup: method(
    'team',
    [z.object({ communityGroupId: groupId, communityGroup: groupContent, start: addedLater(startOfEdit) })],
    done,
  ),
  /** Deletes a group and all its posts. */
  removeCommunityGroup: method('owner', [groupId], done),
  /** Adds a program to one or more groups. Skips groups that already have the program with the same start date. */
  addProgramToGroup: method(
    'team',
    [
      z.object({
        groupId: z.union([groupId, list(z.object({ _id: groupId }), 500).min(1)]),
        startDate: day,
        addToCalendar: z.boolean().optional(),
        programId: idOf('Programs'),
        /** true: members may open the programs of the group. Otherwise, this setting stays unchanged. */
        viewProgram: z.boolean().optional(),
      }),
    ],
    done,
  ),
  /**
   * Ends a program of a group, and removes its future tasks from the members' calendars. Returns the remaining
   * programs. Older groups have a single program, so `programId` is not needed for them.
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
  /** Marks the new posts of a group as read. */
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
        /** The text before the edit. */
        start: addedLater(text()),
      }),
    ],
    done,
  ),
  removeCalEventCommunity: method(
    'signedIn',
    [z.object({ _idCalEventCommunity: postId, _groupId: groupId })],
    done,
  ),
  /** Adds a reaction of the caller to a post. Choosing the same reaction again removes it. */
  addReactionToCalEventCommunity: method(
    'signedIn',
    [z.object({ calEventCommunityId: postId, reactionType: reaction })],
    done,
  ),
  /** Returns the people who chose each reaction. */
  getReactionsUsers: method('signedIn', [postId], z.record(reaction, people)),
  /**
   * Returns the members' results of a post, the best first. Members only get results that were shared with the group.
   */
  getResultsCommunityGroupEvent: method(
    'signedIn',
    [z.object({ calEventsCommunityId: postId, type: z.enum(['workout', 'cardio']) })],
    z.object({
      allCalEvents: z.array(groupResult),
      average: z.object({
        time: z.object({ hours: z.number(), minutes: z.number(), seconds: z.number() }).optional(),
        rpe: figure,
        distance: figure,
        calories: figure,
      }),
    }),
  ),
  /** Returns the event on the client's own calendar that belongs to a post, or null. */
  calEventByClientFromCommunity: method(
    'client',
    [z.object({ groupId, calEventOrigin: postId })],
    calEventShape.pick({ _id: true, type: true, completed: true }).nullable(),
  ),
}

export const publications = {
  /** For the owner: all groups. For collaborators: groups that they train, or in which they have clients. */
  allCommunityGroups: publication('team', [], ['CommunityGroups']),
  /** The groups to which the client belongs, with their trainers. */
  communityGroupsToClient: publication('client', [], ['CommunityGroups', 'Professionals']),
  /** The first members of a group, sorted by name. Also sends the number of all members. */
  allClientsGroups: publication(
    'team',
    [z.object({ groupId, limit: addedLater(z.int().min(1).max(20_000), 20) })],
    ['Clients'],
    ['membersCount'],
  ),
  /**
   * Counts clients. With tags: the clients who have these tags. Without tags: the members of the group or, without a
   * group, all clients. If the caller is a client, tags are ignored. `clientsOfColleagues` is the number of counted
   * clients who are only assigned to colleagues of the caller.
   */
  communityCounterClients: publication(
    'signedIn',
    [tags.nullable(), tagsLogic.nullable(), groupId.nullable()],
    [],
    ['communityCounterTags', 'clientsOfColleagues'],
  ),
  /** The names of the group's programs, and of the programs that follow them. */
  getProgramsGroup: publication('signedIn', [groupId], ['Programs']),
  /** The newest posts of a group, newest first, with the names and photos of their authors. */
  allCalEventsCommunity: publication(
    'signedIn',
    [z.object({ groupId, limit: addedLater(z.int().min(1).max(100_000), 30) })],
    ['CalEventsCommunity', 'Clients', 'Professionals'],
  ),
  /** For members: a post with its group, and the exercises of its workout, including those in supersets. */
  calEventsCommunityById: publication(
    'client',
    [postId],
    ['CalEventsCommunity', 'CommunityGroups', 'Exercises', 'Images'],
  ),
}
