/**
 * Every day, posts the workouts and cardio tasks of a group's programs in the feed of the group. Members who have the
 * program on their calendar can then share their result with the group.
 */
import type { CommunityGroup, CommunityPost, GroupProgram } from '@/both/contract/community'
import type { DayTask } from '@/both/contract/programs'
import { firstDayOf, programsOf } from '@/both/groupRules'
import { randomId } from '@/both/ids'
import { tasksByDay } from '@/both/programWeeks'
import { now } from '../../time/clock'
import { repeatWork } from '../../work/dueWork'
import { defineBulkWork } from '../../work/bulkWork'
import { daysAfter, daysBetween, dayWithMoment } from '../../time/plannedDays'
import { db } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'
import { addPost, giverIn, linkPost, memberSelector } from '../groups'
import { taskKey } from './assignments'

const zoneFor = ({ owner }: Pick<CommunityGroup, 'owner'>) => zoneOf(db.Professionals.findOne(owner)?.userId)

/** Returns the first day of a program in a group, such as 2027-01-31. */
export const firstDayInGroup = (group: CommunityGroup, entry: Pick<GroupProgram, 'startDate'>) =>
  firstDayOf(entry, moment => dayIn(zoneFor(group), moment))

/** Whether the program of a group ended before `today`. */
export function hasEnded(group: CommunityGroup, entry: GroupProgram, today: string) {
  const weeks = db.Programs.findOne(entry.programId)?.program?.weeks.length ?? 0
  return daysAfter(firstDayInGroup(group, entry), 7 * weeks) <= today
}

/** Returns the ids of the programs that new members of a group get on their calendars. */
export const comingPrograms = (group: CommunityGroup) =>
  programsOf(group)
    .filter(entry => entry.addToCalendar && !hasEnded(group, entry, dayIn(zoneFor(group))))
    .map(({ programId }) => programId)

const contentOf = (task: DayTask): Pick<CommunityPost, 'type' | 'workout' | 'cardio'> | undefined => {
  if (task.type === 'workout') return { type: 'workout', workout: task.workout }
  if (task.type !== 'cardio') return undefined
  const { title, cardioText, activity } = task
  return { type: 'cardio', cardio: { title, cardioText, activity } }
}

const tasksOn = (day: string, group: CommunityGroup, entry: GroupProgram) => {
  const weeks = db.Programs.findOne(entry.programId)?.program?.weeks ?? []
  return tasksByDay(weeks)[daysBetween(firstDayInGroup(group, entry), day)] ?? []
}

/** The largest number of days that are posted at once after the server was stopped, including today. */
const MOST_MISSED_DAYS = 7
/** Returns today and the days that were missed while the server was stopped. `posted`: the last day that was posted. */
const findDaysToPost = (posted: string | undefined, today: string) => {
  const count = posted ? Math.min(daysBetween(posted, today), MOST_MISSED_DAYS) : 1
  return Array.from({ length: count }, (_, at) => daysAfter(today, at + 1 - count))
}

/**
 * Posts the tasks of a group's programs for today and for missed days. Each day is posted once. Call it inside a
 * transaction.
 */
export function postDueDays(groupId: string) {
  const group = db.CommunityGroups.findOne(groupId)
  if (!group) return
  const today = dayIn(zoneFor(group))
  const due = programsOf(group).filter(({ postedDay = '' }) => postedDay < today)
  if (!due.length) return
  const entries = programsOf(group).map(entry =>
    due.includes(entry) ? { ...entry, postedDay: today } : entry,
  )
  db.CommunityGroups.change(groupId, draft => {
    draft.program = Array.isArray(group.program) ? entries : entries[0]
  })
  due
    .flatMap(entry => findDaysToPost(entry.postedDay, today).map(day => ({ day, entry })))
    .sort((one, other) => one.day.localeCompare(other.day))
    .flatMap(({ day, entry }) => createPosts(day, group, entry))
    .forEach((post, place) => {
      addPost(post, place)
      linking.enqueue(post._id, post._id, findMembersWithProgram(group, post.programTask.programId))
    })
}

/**
 * Returns the posts for the tasks of one day. Skips tasks that were already posted, because the program may have been
 * removed and added again.
 */
const createPosts = (day: string, group: CommunityGroup, entry: GroupProgram) =>
  tasksOn(day, group, entry).flatMap(task => {
    const content = contentOf(task)
    const ofTask = { 'programTask.programId': entry.programId, 'programTask.id': taskKey(task) }
    if (!content || db.CalEventsCommunity.findOne({ groupId: group._id, day, ...ofTask })) return []
    return {
      _id: randomId(),
      groupId: group._id,
      owner: giverIn(group, entry.by),
      comment: '',
      ...content,
      clientPublications: !!group.permissions?.clientPublications,
      programTask: { programId: entry.programId, id: taskKey(task) },
      ...dayWithMoment(day, [zoneFor(group)]),
    }
  })

const findMembersWithProgram = (group: CommunityGroup, programId: string) =>
  db.Clients.find(
    { $and: [memberSelector(group), { 'programs.idProgram': programId }] },
    { fields: { _id: 1 } },
  ).map(({ _id }) => _id)

/**
 * Links a new post to the events of the members who have the program on their calendars. These members can then share
 * their results with the group.
 */
const linking = defineBulkWork<string, string>('linkPost', postId => {
  const post = db.CalEventsCommunity.findOne(postId)
  const group = post && db.CommunityGroups.findOne(post.groupId)
  return group && (clientId => linkPost(db.Clients.findOne(clientId)!, post, group))
})

/**
 * Links the events of a client to the posts of a program. Call it when a client gets a program of which some days were
 * already posted.
 */
export const linkPosts = (clientId: string, group: CommunityGroup, programId: string) => {
  const posts = db.CalEventsCommunity.find({ groupId: group._id, 'programTask.programId': programId })
  for (const post of posts) linkPost(db.Clients.findOne(clientId)!, post, group)
}

const posting = defineBulkWork<undefined, string>('postGroupDays', () => postDueDays)
const nextHour = (after: Date) => new Date(Math.floor(after.getTime() / 3_600_000 + 1) * 3_600_000)
/**
 * Posts the tasks of each new day. This is checked every hour, because the day begins at a different time in each time
 * zone.
 */
repeatWork('groupDays', nextHour, () => {
  const groups = db.CommunityGroups.find({ program: { $exists: true } }, { fields: { _id: 1 } })
  posting.enqueue(
    now().toISOString(),
    undefined,
    groups.map(({ _id }) => _id),
  )
})
