import type { Exercise } from '@/both/contract/exercises'
import { storeFile } from '../http/files'
import { db } from '../store/store'
import { COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'
import { EXERCISES } from './exerciseNames'

type Sample = { _id?: string; es: string; en: string; tags: { es: string[]; en: string[] }; video?: string }

/** The exercises that the sample workouts of `calendars.ts` contain, and one without tags. */
const WORKOUT_EXERCISES: (Sample & { description?: string })[] = [
  {
    _id: 'sampleExerciseSquat',
    es: 'Sentadilla con barra',
    en: 'Barbell squat',
    tags: { es: ['piernas', 'barra'], en: ['legs', 'barbell'] },
    video: 'ultWZbUMPL8',
    description:
      'Pies a la anchura de los hombros y la barra sobre el trapecio. Baja con la espalda recta hasta que el ' +
      'muslo quede paralelo al suelo y sube empujando con todo el pie.',
  },
  {
    _id: 'sampleExerciseDeadlift',
    es: 'Peso muerto rumano',
    en: 'Romanian deadlift',
    tags: { es: ['piernas', 'barra'], en: ['legs', 'barbell'] },
    description: 'Rodillas un poco flexionadas. Lleva la cadera atrás y baja la barra pegada a las piernas.',
  },
  {
    _id: 'sampleExerciseLunge',
    es: 'Zancadas',
    en: 'Lunges',
    tags: { es: ['piernas', 'mancuernas'], en: ['legs', 'dumbbells'] },
    video: 'QOVaHwm-Q6U',
  },
  {
    _id: 'sampleExercisePlank',
    es: 'Plancha',
    en: 'Plank',
    tags: { es: ['core', 'peso corporal'], en: ['core', 'bodyweight'] },
    video: 'pSHjTRCQxIw',
  },
  {
    _id: 'sampleExerciseBench',
    es: 'Press de banca',
    en: 'Bench press',
    tags: { es: ['pecho', 'barra'], en: ['chest', 'barbell'] },
    video: 'rT7DgCr-3pg',
  },
  {
    _id: 'sampleExerciseRow',
    es: 'Remo con mancuerna',
    en: 'Dumbbell row',
    tags: { es: ['espalda', 'mancuernas'], en: ['back', 'dumbbells'] },
  },
  {
    _id: 'sampleExerciseCat',
    es: 'Gato y camello',
    en: 'Cat-cow',
    tags: { es: ['movilidad', 'peso corporal'], en: ['mobility', 'bodyweight'] },
  },
  {
    _id: 'sampleExerciseHip',
    es: 'Apertura de cadera',
    en: 'Hip opener',
    tags: { es: ['movilidad', 'peso corporal'], en: ['mobility', 'bodyweight'] },
  },
  { es: 'Respiración diafragmática', en: 'Diaphragmatic breathing', tags: { es: [], en: [] } },
]

const words = (text = '') => text.split(',').map(word => word.trim())

const listedExercises = Object.entries(EXERCISES).flatMap(([both, lines]) => {
  const [es, en] = both.split('|').map(words)
  return lines
    .trim()
    .split('\n')
    .map((line): Sample => {
      const [spanish = '', english = '', video] = line.split(' = ').map(part => part.trim())
      return { es: spanish, en: english, tags: { es: es!, en: en! }, video }
    })
})

const translated = <T>({ es, en }: { es: T; en: T }) => ({ es, en, default: es })

const contentOf = ({ es, en, tags, video, description }: (typeof WORKOUT_EXERCISES)[number]) => ({
  name: translated({ es, en }),
  description: { es: description ?? '', default: description ?? '' },
  tags: translated(tags),
  url: video ? `https://www.youtube.com/watch?v=${video}` : (false as const),
  images: false as const,
  ...(video && { thumbnailUrl: `https://img.youtube.com/vi/${video}/mqdefault.jpg` }),
})

const BY_PLATFORM = { owner: 'senvara', ownerName: 'Senvara', public: true }
const BY_OWNER = { owner: PROFESSIONAL, ownerName: 'Laura Moreno Gil', team: PROFESSIONAL, public: false }
const BY_MEMBER = { ...BY_OWNER, owner: COLLABORATORS[0]!, ownerName: 'Diego Navarro' }

/** Writes about a hundred exercises of the team, fifty that the platform shares, and two that wait for approval. */
export function writeExercises() {
  const dates = { createdAt: daysFromNow(-300), updatedAt: daysFromNow(-40), removed: false }
  WORKOUT_EXERCISES.forEach((sample, at) => {
    const _id = sample._id ?? `sampleExerciseKnown${at}`
    db.Exercises.insert({ _id, ...contentOf(sample), ...BY_OWNER, ...dates })
  })
  listedExercises.forEach((sample, at) => {
    const author = at % 3 === 2 ? BY_PLATFORM : at % 10 === 0 ? BY_MEMBER : BY_OWNER
    db.Exercises.insert({ _id: `sampleExercise${at + 1}`, ...contentOf(sample), ...author, ...dates })
  })
  const own = db.Exercises.find({ team: PROFESSIONAL })
  const exerciseTags = [...new Set(own.flatMap(({ tags }) => tags?.es ?? []))]
  db.Professionals.change(PROFESSIONAL, owner => Object.assign(owner, { exerciseTags }))
  writeUnapproved(own.find(({ owner }) => owner === COLLABORATORS[0])!)
}

/** Writes two exercises that wait for approval: a new exercise, and a changed version of `approved`. */
function writeUnapproved(approved: Exercise) {
  const dates = { createdAt: daysFromNow(-2), updatedAt: daysFromNow(-1), removed: false }
  const waiting = {
    ...BY_MEMBER,
    ...dates,
    type: 'exercises' as const,
    validated: false,
    handedInAt: dates.updatedAt,
  }
  const description = 'Con el tronco más erguido y los codos altos durante todo el recorrido.'
  const changed = { ...approved, description: { es: description, default: description } }
  db.ItemsToValidate.insert({ ...changed, ...waiting, replaces: true })
  const sample = {
    es: 'Sentadilla zercher',
    en: 'Zercher squat',
    tags: { es: ['piernas', 'barra'], en: ['legs', 'barbell'] },
  }
  db.ItemsToValidate.insert({
    _id: 'sampleWaitingExercise',
    ...contentOf(sample),
    ...waiting,
    replaces: false,
  })
}

const COLORS = ['#0f766e', '#334155', '#9f1239', '#1d4ed8', '#6d28d9', '#166534']
const SHAPES = [
  '<path d="M60 90h200M84 56v68M66 68v44M236 56v68M254 68v44"/>',
  '<path d="M136 74a24 24 0 0 1 48 0M126 84h68l14 44a14 14 0 0 1-14 14h-68a14 14 0 0 1-14-14z"/>',
  '<path d="M70 128h180M96 128l20-36 52 6 56-10M106 74h.01"/>',
]
const drawing = (at: number) =>
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 180" width="320" height="180">' +
  `<path fill="${COLORS[at % COLORS.length]}" d="M0 0h320v180H0z"/>` +
  `<g fill="none" stroke="#fff" stroke-width="12" stroke-linecap="round" stroke-linejoin="round">${SHAPES[at % SHAPES.length]}</g></svg>`

/** Adds one to three pictures to every fourth exercise without a video. */
export async function addExercisePictures() {
  const meta = { type: 'exercisePhoto', professionalId: PROFESSIONAL }
  const draw = (_: unknown, at: number) =>
    storeFile('Images', `exercise${at + 1}.svg`, Buffer.from(drawing(at)), meta)
  const pictures = (await Promise.all(Array.from({ length: 6 }, draw))).map(({ _id }) => _id)
  return () => {
    db.Exercises.find({ url: false }).forEach(({ _id }, at) => {
      if (at % 4 !== 0) return
      const images = [0, 1, 2].slice(0, 1 + (at % 3)).map(next => pictures[(at + next) % pictures.length]!)
      db.Exercises.change(_id, exercise => Object.assign(exercise, { images }))
    })
  }
}
