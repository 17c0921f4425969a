import { randomId } from '@/both/ids'
import { db } from '../store/store'
import { PROFESSIONAL } from './core'
import type { AcademyCourse, AcademyLesson } from '../store/serverTables'

/** Each line of `lessons` is one lesson: name, duration and description, separated by `|`. */
type Sample = [title: string, teacher: string, price: string, learnt: string, lessons: string]

const COURSES: Sample[] = [
  [
    'Define tu servicio y ponle precio',
    'Irene Valdés',
    '14,99',
    'A quién ayudas y a quién no|Cuánto vale tu hora|Tres planes que se entienden solos',
    `Tu cliente ideal|00:12:40|Con quién trabajas mejor, y cómo se nota en tus resultados.
    Lo que cuesta tu hora|00:18:05|Gastos, tiempo y margen en una sola hoja.
    Tres planes y ni uno más|00:15:30|Qué incluye cada plan, y qué dejar fuera.`,
  ],
  [
    'Consigue tus primeros diez clientes en línea',
    'Marcos Peña',
    '19,99',
    'Un mensaje que invita a contestar|Una primera llamada sin vender|Qué hacer cuando dicen que no',
    `Empieza por quien ya te conoce|00:10:30|Diez mensajes para esta semana.
    La primera llamada|00:21:15|Preguntas que ayudan a decidir.
    Cuando la respuesta es no|00:09:45|Aprender de cada «ahora no».
    Pide recomendaciones|00:08:20|El momento justo para pedirlas.`,
  ],
  [
    'Redes sociales para entrenadores que no tienen tiempo de estar en las redes sociales',
    'Irene Valdés',
    '14,99',
    'Un plan de contenidos de una hora a la semana|Vídeos cortos con el móvil|Medir lo que importa',
    `Una hora a la semana|00:14:10|Ideas que se repiten y no cansan.
    Graba con lo que tienes|00:16:35|Luz, sonido y encuadre.
    Qué mirar y qué no|00:11:00|Seguidores, mensajes y ventas.`,
  ],
  [
    'Fideliza: que se queden un año',
    'Óscar Rey',
    '17,99',
    'Un primer mes que engancha|Revisiones que se esperan con ganas|Avisos de que alguien se va',
    `El primer mes|00:19:50|Qué debe pasar en las cuatro primeras semanas.
    La revisión mensual|00:13:25|Datos, fotos y una conversación.
    Señales de abandono|00:12:10|Quién deja de abrir la aplicación, y qué decirle.`,
  ],
  [
    'Nutrición y entrenamiento en un solo servicio',
    'Nuria Campos',
    '24,99',
    'Hasta dónde llega tu titulación|Trabajar con nutricionistas|Un seguimiento que encaja',
    `Lo que puedes y no puedes hacer|00:17:30|La ley, en claro.
    Busca a tu pareja profesional|00:10:55|Cómo repartir trabajo e ingresos.
    Un solo seguimiento|00:20:40|Semana a semana, sin duplicar preguntas.`,
  ],
  [
    'Grupos y retos que se llenan',
    'Marcos Peña',
    '19,99',
    'Retos de 21 días|Un grupo que se anima solo|Del reto al plan mensual',
    `Diseña un reto|00:15:15|Una meta, tres hábitos, una fecha.
    Anima al grupo|00:12:50|Qué publicar cada día.
    ¿Y después?|00:09:35|La oferta del último día.`,
  ],
  [
    'Monta tu equipo',
    'Óscar Rey',
    '24,99',
    'Cuándo contratar|Repartir clientes|Cuidar la calidad',
    `¿Ya es el momento?|00:11:20|Números antes que ganas.
    Los primeros 30 días|00:18:45|Cómo enseñar tu forma de trabajar.
    Revisa sin agobiar|00:14:05|Lo justo para dormir tranquilo.`,
  ],
  [
    'Tus cuentas en una hora al mes',
    'Nuria Campos',
    '14,99',
    'Facturas al día|Impuestos sin sustos|Un colchón de tres meses',
    `Orden en las facturas|00:13:00|Una carpeta y una rutina.
    Aparta los impuestos|00:10:25|Un porcentaje fijo de cada cobro.
    Preguntas frecuentes||Lo que más nos habéis preguntado.`,
  ],
]
const NUMERALS = ['I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII']
const VIDEOS = ['ultWZbUMPL8', 'QOVaHwm-Q6U', 'pSHjTRCQxIw', 'rT7DgCr-3pg']
const COLORS = ['#0f766e', '#1d4ed8', '#be185d', '#b45309', '#15803d', '#7c3aed', '#0e7490', '#9f1239']

const cover = (course: number, text: string) => {
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 180"><path fill="${COLORS[course]}" d="M0 0h320v180H0z"/>` +
    `<g fill="#fff" fill-opacity=".14"><circle cx="268" cy="34" r="${60 + course * 4}"/><circle cx="30" cy="170" r="74"/></g>` +
    `<text x="160" y="112" fill="#fff" font-family="Verdana, sans-serif" font-size="64" font-weight="bold" text-anchor="middle">${text}</text></svg>`
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}

const lessonOf = (course: number, line: string, index: number): AcademyLesson => {
  const [nameSession, timeSess, descSession] = line.trim().split('|') as [string, string, string]
  return {
    nameSession,
    descSession,
    ...(timeSess && { timeSess }),
    prevImg: cover(course, ''),
    url: randomId(),
    title: `title=${nameSession.replace(/[,=]/g, '')}`,
    video: `https://youtu.be/${VIDEOS[(course + index) % VIDEOS.length]}`,
  }
}

const courseOf = ([descShort, owner, finalPrice, learnt, lessons]: Sample, index: number): AcademyCourse => ({
  _id: `course${index + 1}`,
  public: true,
  name: `Módulo ${NUMERALS[index]}`,
  descShort,
  owner,
  finalPrice,
  firstPrice: '30,00',
  descLong: learnt.split('|'),
  prevImg: cover(index, NUMERALS[index]!),
  valoration: `${99 - index}%`,
  numValorations: 15 + ((index * 7) % 20),
  sessions: lessons.split('\n').map((line, at) => lessonOf(index, line, at)),
})

export const writeCourses = () => COURSES.map(courseOf).forEach(course => db.AcademyCourses.insert(course))

/** Writes the courses. The sample trainer has bought two of them, and completed some lessons of the first one. */
export function writeAcademy() {
  writeCourses()
  const [first, second] = db.AcademyCourses.find()
  db.Professionals.change(PROFESSIONAL, draft => {
    draft.academyData = {
      academyCourses: [{ id: first!._id }, { id: second!._id }],
      videoCourseCompleted: first!.sessions.slice(0, 2).map(({ url }) => url),
    }
  })
}
