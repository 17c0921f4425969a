import type { CommunityPost } from '@/both/contract/community'
import { dayIn } from '../time/timeZones'
import { storeFile } from '../http/files'
import { db } from '../store/store'
import { done, LEGS, UPPER } from './calendars'
import { CLIENT, clientId, COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'

const NO_REACTIONS = { love: [], positive: [], negative: [], happy: [], funny: [], sad: [] }
const MINUTE = 60_000
const ZONE = 'Europe/Madrid'

/** The texts of posts. Each line contains one day: the trainer writes the first post, and others answer. */
const POST_TEXTS =
  `¡Buenos días! Hoy toca moverse, aunque sean veinte minutos 💪|Hecho antes de desayunar.|Yo a la hora de comer, por el parque.
¿Alguien se apunta a caminar el sábado por la mañana?|¡Yo! ¿A las 9 en la entrada del Retiro?|Perfecto, llevo café.
Truco de la semana: deja la ropa de entrenar preparada la noche anterior.|Funciona, ya no tengo excusa 😅
Primera vez que hago diez flexiones seguidas 🎉|¡Enhorabuena!|Madre mía, qué envidia. Yo voy por seis.
Día 10 del reto. ¿Cómo vais de energía?|Cansada, pero contenta.|Mejor que la semana pasada.|Hoy descanso, que lo pide el cuerpo.`
    .split('\n')
    .map(day => day.split('|'))

const authors = [PROFESSIONAL, clientId(2), clientId(5), CLIENT, COLLABORATORS[0]!, clientId(8), clientId(11)]
const DAYS = 15

/** Returns the posts of a group, the oldest first. */
const postsOf = (groupId: string) =>
  Array.from({ length: DAYS }, (_, day) =>
    POST_TEXTS[day % POST_TEXTS.length]!.map((comment, at): Omit<CommunityPost, '_id'> => ({
      groupId,
      type: 'message',
      owner: authors[at && ((day + at) % (authors.length - 1)) + 1]!,
      createdAt: new Date(daysFromNow(day - DAYS - 3).getTime() + at * 47 * MINUTE),
      comment,
      reactions: at
        ? NO_REACTIONS
        : { ...NO_REACTIONS, love: [CLIENT, clientId(5)].slice(day % 3), happy: [clientId(2)] },
    })),
  ).flat()

/** Writes three groups of clients and their posts. In two of the groups, members can share their results. */
export function writeGroups() {
  const start = dayIn(ZONE, daysFromNow(-14))
  db.CommunityGroups.insert({
    _id: 'sampleGroupAll',
    name: 'Reto de primavera',
    description: 'Un entrenamiento en común cada semana.',
    owner: PROFESSIONAL,
    collaboratorId: [COLLABORATORS[0]!],
    tags: 'all',
    tagsLogic: 'or',
    permissions: { contentOwner: 'all', clientPublications: true },
    viewPrograms: true,
    program: [
      { programId: 'sampleProgramStrength', startDate: start, addToCalendar: false, postedDay: dayIn(ZONE) },
    ],
  })
  db.CommunityGroups.insert({
    _id: 'sampleGroupMothers',
    name: 'Embarazo y posparto: movernos con cabeza, grupo de las mañanas',
    description: '',
    owner: PROFESSIONAL,
    collaboratorId: [],
    tags: ['sampleTag6'],
    tagsLogic: 'or',
    permissions: { contentOwner: 'professional', clientPublications: false },
  })
  // This group has the format of an older version of the application: names of tags instead of their ids, and a single
  // program instead of a list.
  db.CommunityGroups.insert({
    _id: 'sampleGroupPark',
    name: 'Entrenamos en el parque',
    description: 'Quedadas, dudas de material y cafés de después.',
    owner: PROFESSIONAL,
    collaboratorId: [],
    tags: ['presencial'],
    tagsLogic: 'or',
    permissions: { contentOwner: 'cols', clientPublications: true },
    program: {
      programId: 'sampleProgramRunning',
      startDate: start,
      viewProgram: false,
      postedDay: dayIn(ZONE),
    },
  })
  for (const post of postsOf('sampleGroupAll')) db.CalEventsCommunity.insert(post)
  const post = { owner: PROFESSIONAL, createdAt: daysFromNow(-2), comment: '', reactions: NO_REACTIONS }
  db.CalEventsCommunity.insert({
    ...post,
    _id: 'samplePostWorkout',
    groupId: 'sampleGroupAll',
    type: 'workout',
    workout: LEGS,
    workoutOnly: true,
    clientPublications: true,
  })
  db.CalEventsCommunity.insert({
    ...post,
    _id: 'samplePostCardio',
    groupId: 'sampleGroupAll',
    type: 'cardio',
    cardio: { title: 'Correr', activity: 'Running', cardioText: '6 km a ritmo suave' },
    clientPublications: true,
  })
  db.CalEventsCommunity.insert({
    ...post,
    _id: 'samplePostOfOthers',
    groupId: 'sampleGroupMothers',
    type: 'workout',
    workout: UPPER,
    workoutOnly: true,
    clientPublications: false,
  })
  writeProgramPost()
  db.Clients.change(CLIENT, client => {
    client.notifications = { ...client.notifications, groupUnreadMessages: ['sampleGroupAll'] }
  })
}

/**
 * Writes a workout that the group's program has posted recently, with the results of three members. One result is not
 * shared.
 */
function writeProgramPost() {
  const date = daysFromNow(-3)
  const [_id, groupId] = ['samplePostProgram', 'sampleGroupAll']
  db.CalEventsCommunity.insert({
    _id,
    groupId,
    type: 'workout',
    owner: PROFESSIONAL,
    comment: '',
    reactions: NO_REACTIONS,
    createdAt: date,
    workout: LEGS,
    day: dayIn(ZONE, date),
    date,
    programTask: { programId: 'sampleProgramStrength', id: 'sampleProgramStrength11_0' },
    clientPublications: true,
  })
  const results = [
    { client: 2, minutes: '42', rpe: '7', shareWithGroup: true },
    { client: 5, minutes: '38', rpe: '8', shareWithGroup: true },
    { client: 8, minutes: '55', rpe: '9', shareWithGroup: false },
  ]
  for (const { client, minutes, rpe, shareWithGroup } of results) {
    const planned = { type: 'workout', title: LEGS.name, workout: LEGS } as const
    const { workout } = done(planned, client)
    const resultGeneral = { time: { hours: '0', minutes, seconds: '0' }, rpe, compliance: 100 }
    db.CalEvents.insert({
      clientId: clientId(client),
      professionalId: PROFESSIONAL,
      ...planned,
      workout: { ...workout!, resultGeneral },
      day: dayIn(ZONE, date),
      date,
      completed: true,
      removed: false,
      createdAt: date,
      updatedAt: date,
      calEventCommunityOrigin: _id,
      calEventCommunityGroup: groupId,
      shareWithGroup,
      communityOriginName: 'Reto de primavera',
      clientPublications: true,
    })
  }
}

const PARK =
  '<svg xmlns="http://www.w3.org/2000/svg" width="900" height="675" viewBox="0 0 120 90"><path fill="#bfe3f5" d="M0 0h120v90H0z"/>' +
  '<circle cx="94" cy="20" r="9" fill="#ffd75e"/><path fill="#7cb86a" d="M0 62c30-12 80-12 120 0v28H0z"/>' +
  '<path fill="#e6d3ab" d="M52 90c2-16 6-24 12-31h4c-3 8-2 18 6 31z"/>' +
  '<path fill="#7a4a21" d="M21 44h5v20h-5z"/><circle cx="23" cy="36" r="14" fill="#4c8f43"/></svg>'

/** Adds a post with a photo. */
export async function addGroupPhoto() {
  const meta = { type: 'imageCommunity', professionalId: PROFESSIONAL, groupId: 'sampleGroupAll' }
  const photo = await storeFile('Images', 'parque.svg', Buffer.from(PARK), meta)
  return () =>
    db.CalEventsCommunity.insert({
      groupId: 'sampleGroupAll',
      type: 'image',
      owner: PROFESSIONAL,
      createdAt: daysFromNow(-1),
      content: `${photo._id}.svg`,
      reactions: { ...NO_REACTIONS, love: [CLIENT, clientId(8)] },
    })
}
