import { db } from '../store/store'
import { LEGS, UPPER } from './calendars'
import { daysFromNow, PROFESSIONAL } from './core'

const REACTIONS = { love: [], positive: [], negative: [], happy: [], funny: [], sad: [] }

/** Two circles of clients, one of which lets its members show their results. */
export function writeGroups() {
  db.CommunityGroups.insert({
    _id: 'sampleGroupAll',
    name: 'Reto de primavera',
    description: 'Un entrenamiento en común cada semana.',
    owner: PROFESSIONAL,
    collaboratorId: [],
    tags: 'all',
    tagsLogic: 'or',
    permissions: { contentOwner: 'all', clientPublications: true },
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
  const post = { owner: PROFESSIONAL, createdAt: daysFromNow(-2), comment: '', reactions: REACTIONS }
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
}
