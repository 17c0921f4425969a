/**
 * Test data for `strangers.test.ts`, which checks that nobody can read or change the documents of others. Texts that a
 * reader must not see contain a mark. If a mark appears in an answer, the server has revealed something.
 */
import { decode, encode } from '@/both/codec'
import { CLIENT, COLLABORATORS, plannedIn, PROFESSIONAL } from '../../demo/core'
import type { TableName } from '../../store/serverTables'
import { db } from '../../store/store'

/** The names of the fields whose values get a mark as a prefix when the sample data is copied. */
const NAMES =
  /^(_id|userId|email|phone|name|surname|business|subdomain|referralCode|note|content|message|question|account|customer|stripe\w+)$/

type Stored = { _id: string }
type Found = { table: TableName; document: Stored }

const namesIn = (found: readonly Found[]) => {
  const names = new Set<unknown>()
  const collect = (key: string, value: unknown) => void (NAMES.test(key) && names.add(value))
  for (const { document } of found) JSON.parse(encode(document), collect)
  return names
}

/**
 * Copies the documents. The ids, names and texts in the copies begin with `mark`, except for values that also occur in
 * `others`.
 */
const writeMarked = (mark: string, found: readonly Found[], others: readonly Found[]) => {
  const [names, known] = [namesIn(found), namesIn(others)]
  const isTheirs = (value: unknown) => typeof value === 'string' && names.has(value) && !known.has(value)
  const rename = (_key: string, value: unknown) => (isTheirs(value) ? `${mark}${value}` : value)
  for (const { table, document } of found) {
    const copy = decode(JSON.stringify(JSON.parse(encode(document), rename))) as Stored
    db[table].insert({ ...copy, _id: mark + document._id } as never)
  }
}

/**
 * Copies the sample data twice. The first copy belongs to another team. The second copy adds clients to the sample
 * team. Only the owner looks after these clients. All names in the copies start with the given marks.
 */
export function writeForeignData({ team, clients }: { team: string; clients: string }) {
  // Leaves out public documents, because they belong to the platform, not to a team.
  const all = (Object.keys(db) as TableName[]).flatMap(table =>
    db[table].find({ public: { $ne: true } }).map((document): Found => ({ table, document })),
  )
  // Leaves out posts in groups, because all members of a group may read them.
  const isOfClient = ({ table, document }: Found) =>
    table !== 'CalEventsCommunity' && encode(document).includes('sampleClient')
  writeMarked(team, all, [])
  writeMarked(
    clients,
    all.filter(isOfClient),
    all.filter(found => !isOfClient(found)),
  )
  for (const { _id } of db.Clients.find()) {
    if (!_id.startsWith(clients)) continue
    db.Clients.change(_id, client => {
      client.userId &&= clients + client.userId
      client.subscriptionData.collaboratorId = [PROFESSIONAL]
    })
  }
  for (const { _id } of db.LiveSessions.find()) {
    if (_id.startsWith(clients)) db.LiveSessions.change(_id, session => (session.owner = PROFESSIONAL))
  }
  for (const { _id } of db.ActivityHistory.find()) {
    if (_id.startsWith(clients))
      db.ActivityHistory.change(_id, ({ liveSession }) => Object.assign(liveSession, { owner: PROFESSIONAL }))
  }
  for (const { _id } of db.Reminders.find()) {
    const ofOwner = { owner: PROFESSIONAL, professionals: [PROFESSIONAL] }
    if (_id.startsWith(clients)) db.Reminders.change(_id, reminder => Object.assign(reminder, ofOwner))
  }
}

/**
 * Replaces personal data of the owner, a colleague and the clients by the given marks. Also adds fields that are not in
 * the contract, and that the server must never send.
 */
export function markPersonalData(marks: Record<'owner' | 'colleague' | 'client', string>) {
  const hide = (...parts: unknown[]) => {
    for (const part of parts)
      if (part) Object.assign(part, { key: 'undeclared', nested: [{ key: 'undeclared' }] })
  }
  for (const [id, mark] of [
    [PROFESSIONAL, marks.owner],
    [COLLABORATORS[1]!, marks.colleague],
  ] as const) {
    db.Professionals.change(id, draft => {
      Object.assign(draft.personalData!, { phone: mark, birthdate: mark, ipinfo: { loc: mark } })
      hide(draft, draft.personalData, draft.preferences, draft.paymentsData)
    })
  }
  const mark = marks.client
  for (const { _id } of db.Clients.find()) {
    db.Clients.change(_id, draft => {
      const answers = [{ question: '?', answer: mark }]
      Object.assign(draft.personalData, { phone: mark, gender: mark, notes: mark, parQ: [mark] })
      Object.assign(draft.personalData, { initialForm: answers, forms: [{ id: 'form', questions: answers }] })
      draft.evolution = { ...draft.evolution, height: mark }
      hide(draft, draft.personalData, draft.subscriptionData, draft.evolution)
    })
  }
  for (const { _id } of db.Users.find()) db.Users.change(_id, draft => hide(draft, draft.profile))
}

/** Writes `mark` into documents of the team's owner that collaborators without permissions must not see. */
export function markOwnersWork(mark: string) {
  const isOwners = { owner: PROFESSIONAL }
  const library = [
    db.Programs,
    db.Workouts,
    db.NutritionPlans,
    db.GroupsPlanNutri,
    db.ProgramsNutrition,
    db.Forms,
  ]
  // Adds copies that no client uses, because collaborators may read the library items that their own clients use.
  for (const table of library as unknown as (typeof db.Forms)[])
    for (const item of table.find({ team: PROFESSIONAL, public: { $ne: true } })) {
      const kept = { description: mark, questions: [{ question: mark }] }
      table.insert({ ...item, ...isOwners, ...kept, _id: `notShown${item._id}` } as never)
    }
  // Adds the tag `mark` to clients whom the first collaborator does not look after. Does not change the names of these
  // clients, because shared sessions may show the names.
  for (const { _id, subscriptionData } of db.Clients.find({
    'subscriptionData.professionalId': PROFESSIONAL,
  }))
    if (!subscriptionData.collaboratorId?.includes(COLLABORATORS[0]!))
      db.Clients.change(_id, client => (client.tags = [...(client.tags ?? []), mark]))
  for (const { _id } of db.Appointments.find(isOwners))
    db.Appointments.change(_id, offer => (offer.title = mark))
  for (const { docId } of db.FilesForClients.find(isOwners))
    if (docId) db.Documents.change(docId, file => (file.name = mark))
  for (const { _id } of db.Conversations.find({ professionalId: PROFESSIONAL }))
    db.Conversations.change(_id, conversation => (conversation.lastMessageText = mark))
  for (const { _id } of db.Messages.find({ 'from._id': PROFESSIONAL }))
    db.Messages.change(_id, message => (message.content = mark))
  const group = db.CommunityGroups.findOne(isOwners)!
  db.CommunityGroups.insert({ ...group, _id: 'ownersGroup', name: mark, collaboratorId: [], tags: ['none'] })
}

/** Writes planned events and session details that the sample client must not read. All of them contain `mark`. */
export function writeHiddenData(mark: string) {
  db.Professionals.change(PROFESSIONAL, ({ preferences, bookingPreferences }) => {
    preferences!.programVisibleDays = 30
    bookingPreferences!.seeSessionAttendees = 'count'
  })
  const common = { clientId: CLIENT, professionalId: PROFESSIONAL, completed: false, removed: false }
  const dates = { createdAt: new Date(), updatedAt: new Date() }
  const known = db.CalEvents.find().find(event => encode(event).includes(CLIENT))!
  const planned = [
    { _id: mark + known._id, type: 'programMsg', title: mark, msgText: mark, ...plannedIn(1) },
    { _id: 'archivingToCome', type: 'archiveClient', title: mark, ...plannedIn(2) },
    { _id: 'hiddenDay', type: 'cardio', title: mark, ...plannedIn(40) },
  ] as const
  for (const event of planned) db.CalEvents.insert({ ...common, ...dates, ...event })
  const log = [{ clientId: `${mark}Fellow`, date: new Date(), canceled: false }]
  for (const { _id, participants = [] } of db.LiveSessions.find({ participants: CLIENT })) {
    const others = { participants: [...participants, `${mark}Fellow`], clientsQueue: [`${mark}User`] }
    db.LiveSessions.change(_id, session => void Object.assign(session, others, { participantsLog: log }))
    for (const event of db.CalEvents.find({ 'payload._id': _id }))
      db.CalEvents.change(event._id, ({ payload }) => void Object.assign(payload!, others))
  }
  for (const { _id } of db.Programs.find({ owner: PROFESSIONAL })) {
    db.Programs.change(_id, ({ program }) => {
      const [day] = program?.weeks[0]?.weekDays ?? []
      const session = {
        title: 'Juntos',
        date: '10:00',
        duration: 30,
        sessionType: 'online',
        joinURL: mark,
      } as const
      day?.dayTasks.push({ type: 'programMsg', title: mark, msgText: mark, time: '10' })
      day?.dayTasks.push({ type: 'liveSession', title: 'Juntos', session })
    })
  }
}
