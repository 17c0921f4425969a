import type { PriceColumn, PriceLine } from '@/both/contract/landing'
import { EIGHT, addonAsShown, planAsShown } from '@/both/landing'
import { storeFile } from '../http/files'
import { db } from '../store/store'
import { PROFESSIONAL } from './core'
import { drawBody } from './progress'

const EMPTY_LINE: PriceLine = { checked: null, description: '' }
/** Returns the lines of a price column. Texts begin with "+ " (included) or "- " (not included), or have no mark. */
const lines = (...texts: string[]) => {
  const read = (text = ''): PriceLine => {
    const [, mark, description = ''] = /^([+-] )?(.*)$/.exec(text)!
    return description ? { checked: mark ? mark === '+ ' : null, description } : EMPTY_LINE
  }
  return Object.fromEntries(EIGHT.map(at => [`item${at}`, read(texts[at - 1])])) as Pick<
    PriceColumn,
    `item${(typeof EIGHT)[number]}`
  >
}

const columns = (): PriceColumn[] => [
  {
    id: 'sampleColumn1',
    plan: planAsShown(db.SubscriptionPlans.findOne('samplePlan1')!),
    name: 'Online',
    description: '',
    oldPrice: '',
    recommended: false,
    ...lines(
      '+ Tu programa en la app',
      '+ Revisión cada semana',
      '+ Chat de lunes a viernes',
      '- Plan de nutrición',
      '- Sesiones presenciales',
    ),
  },
  {
    id: 'sampleColumn2',
    plan: planAsShown(db.SubscriptionPlans.findOne('samplePlan4')!),
    name: 'Entrenamiento y nutrición',
    description: '',
    oldPrice: '84',
    recommended: true,
    ...lines(
      '+ Tu programa en la app',
      '+ Revisión cada semana',
      '+ Chat todos los días',
      '+ Plan de nutrición con recetas',
      '- Sesiones presenciales',
    ),
  },
  {
    id: 'sampleColumn3',
    plan: planAsShown(db.SubscriptionPlans.findOne('samplePlan2')!),
    name: 'Fuerza en 12 semanas',
    description: '',
    oldPrice: '',
    recommended: false,
    ...lines(
      '+ Tu programa en la app',
      '+ Revisión cada semana',
      '+ Chat todos los días',
      '- Plan de nutrición',
      '+ Dos sesiones presenciales al mes',
    ),
  },
  {
    id: 'sampleColumn4',
    plan: addonAsShown(db.Addons.findOne('sampleAddon1')!),
    name: 'Análisis de la pisada',
    description: '',
    oldPrice: '',
    recommended: false,
    ...lines('Una hora en el parque del Retiro', 'Vídeo a cámara lenta', 'Qué zapatillas te convienen'),
  },
]

const FAQ = {
  h1: 'Lo que me preguntáis siempre',
  one: {
    q: '¿Necesito material o un gimnasio?',
    a: 'No. El programa se adapta a lo que tengas: un gimnasio completo, dos mancuernas o solo el suelo del salón.',
  },
  two: {
    q: 'Nunca he entrenado. ¿Es para mí?',
    a: 'Sí. Empezamos con una valoración y los ejercicios llevan vídeo. Nadie empieza por donde no puede.',
  },
  three: {
    q: '¿Cuánto tiempo me va a llevar?',
    a: 'Tres sesiones de 40 minutos por semana bastan para notar el cambio en dos meses.',
  },
  four: {
    q: '¿Puedo dejarlo cuando quiera?',
    a: 'Sí, sin permanencia. Lo cancelas desde la app y sigues hasta el final del periodo que ya has pagado.',
  },
  five: { q: '', a: '' },
  six: { q: '', a: '' },
}

const COLORS = ['#0f766e', '#334155', '#9f1239', '#1d4ed8', '#6d28d9', '#166534']

/** Draws a client before and after the training. */
const beforeAndAfter = (at: number) => {
  const side = (step: number, x: number, text: string) =>
    `${drawBody('front', step).replace('<svg ', `<svg x="${x}" y="80" `)}<text x="${x + 150}" y="548" ` +
    `text-anchor="middle" font-family="Verdana, sans-serif" font-size="30" fill="#fff">${text}</text>`
  return (
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 600" width="600" height="600">' +
    `<path fill="${COLORS[at]}" d="M0 0h600v600H0z"/>` +
    `${side(at % 3, 0, 'Semana 1')}${side(9 + (at % 4), 300, `Semana ${10 + 2 * at}`)}</svg>`
  )
}

/** Adds the trainer's public page. Some questions are empty, as in real use. */
export async function addLanding() {
  const draw = async (at: number) => {
    const meta = { type: 'landingPhoto', professionalId: PROFESSIONAL }
    const { _id } = await storeFile('Images', 'resultado.svg', Buffer.from(beforeAndAfter(at)), meta)
    return [`transformation${at + 1}`, _id]
  }
  const pictures = await Promise.all(COLORS.map((_, at) => draw(at)))
  const landingInfo = {
    h1: 'Entrena con un plan que se adapta a tu vida',
    h2: 'Fuerza, carrera y nutrición, en la app y con una persona de verdad al otro lado.',
    h3: 'Soy Laura. Desde 2014 ayudo a gente con poco tiempo a entrenar con cabeza: sin dietas milagro y sin agujetas de una semana.\n\nTú me cuentas cómo son tus días y yo preparo el resto.',
    youtubeURL: 'https://youtu.be/ultWZbUMPL8',
    pricing: columns(),
    transformations: Object.fromEntries(pictures),
    faq: FAQ,
  }
  return () => db.Professionals.change(PROFESSIONAL, draft => Object.assign(draft, { landingInfo }))
}
