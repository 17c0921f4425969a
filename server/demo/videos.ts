import { db } from '../store/store'
import { COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'

type Sample = [name: string, url: string, tags: string[], visibility?: string[], description?: string]

const VIDEOS: Sample[] = [
  [
    'Calentamiento completo en 10 minutos',
    'https://youtu.be/ultWZbUMPL8',
    ['calentamiento', 'peso corporal'],
    undefined,
    'Hazlo antes de cada entrenamiento de fuerza.\n\n1. Movilidad de cadera y hombros\n2. Activación del core\n3. Dos series suaves del primer ejercicio',
  ],
  [
    'Movilidad de cadera para corredores',
    'https://www.youtube.com/watch?v=QOVaHwm-Q6U',
    ['movilidad', 'running'],
  ],
  ['Core sin material', 'https://www.youtube.com/watch?v=pSHjTRCQxIw', ['core', 'peso corporal']],
  [
    'Técnica de press de banca',
    'https://www.youtube.com/watch?v=rT7DgCr-3pg',
    ['técnica', 'fuerza'],
    ['fuerza'],
  ],
  ['Estiramientos para después de correr', 'https://vimeo.com/76979871', ['estiramientos', 'running']],
  ['Suelo pélvico: primeras semanas', 'https://youtu.be/pSHjTRCQxIw', ['posparto'], ['embarazo y posparto']],
  ['Yoga para dormir mejor', 'https://youtu.be/QOVaHwm-Q6U', ['yoga', 'descanso']],
  ['Yoga al despertar', 'https://youtu.be/ultWZbUMPL8', ['yoga']],
  [
    'Fuerza en casa con dos mancuernas y una banda elástica: rutina completa para tres días a la semana',
    'https://youtu.be/rT7DgCr-3pg',
    ['fuerza', 'mancuernas', 'banda elástica', 'en casa', 'principiantes'],
  ],
  ['Cómo grabarte para que revise tu técnica', '', [], undefined, 'El vídeo llegará la semana que viene.'],
  ['HIIT de 20 minutos', 'https://youtu.be/QOVaHwm-Q6U', ['cardio', 'hiit'], ['online', 'pérdida de peso']],
  ['Respiración y postura', 'https://youtu.be/pSHjTRCQxIw', ['descanso']],
  ['Espalda sana en la oficina', 'https://youtu.be/ultWZbUMPL8', ['movilidad', 'espalda']],
  ['Charla: plan para la media maratón', 'https://example.com/charla', ['running'], ['maratón 2027']],
]

/**
 * Writes more videos than fit on one page of the list. One video has no address, another is on a site that cannot be
 * embedded, and another waits for approval.
 */
export function writeVideos() {
  const dates = { createdAt: daysFromNow(-60), updatedAt: daysFromNow(-10), removed: false }
  const owner = { owner: PROFESSIONAL, ownerName: 'Laura Moreno Gil', team: PROFESSIONAL, public: false }
  const member = { ...owner, owner: COLLABORATORS[0]!, ownerName: 'Diego Navarro' }
  VIDEOS.forEach(([name, url, tags, visibility, description = ''], at) =>
    db.VideoSessions.insert({
      _id: `sampleVideo${at + 1}`,
      name,
      url,
      tags,
      visibility: visibility ?? (-1 as const),
      description,
      ...(at % 5 === 3 ? member : owner),
      ...dates,
    }),
  )
  const waitingVideo = {
    name: 'Pliometría para empezar',
    url: 'https://youtu.be/rT7DgCr-3pg',
    tags: ['saltos'],
    visibility: ['fuerza'],
    description: 'Tres bloques de seis minutos.',
  }
  db.ItemsToValidate.insert({
    _id: 'sampleWaitingVideo',
    ...waitingVideo,
    ...member,
    ...dates,
    type: 'videoSessions',
    validated: false,
    createdAt: daysFromNow(-3),
    handedInAt: daysFromNow(-3),
    replaces: false,
  })
}
