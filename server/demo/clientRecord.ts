import type { Client } from '@/both/contract/clients'
import { BODY_WEIGHT } from '@/both/storedWords'
import { db } from '../store/store'
import { CLIENT, clientId, COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'

const FORMS = [
  {
    name: 'Cuestionario inicial',
    automatic: true,
    questions: [
      '¿Qué quieres conseguir en los próximos tres meses?',
      '¿Cuántos días a la semana puedes entrenar, y cuánto tiempo?',
      '¿Has tenido alguna lesión?',
      '¿Qué material tienes en casa?',
    ],
  },
  {
    name: 'Hábitos de alimentación',
    questions: [
      '¿Qué desayunas normalmente?',
      '¿Tienes alguna alergia o intolerancia?',
      '¿Cuánta agua bebes al día?',
    ],
  },
  {
    name: 'Revisión del mes',
    questions: ['¿Cómo has dormido?', '¿Qué ha sido lo más difícil?', '¿Qué cambiarías?'],
  },
].map(({ questions, ...form }) => ({ ...form, questions: questions.map(question => ({ question })) }))

/** A form that is longer than the screen of a phone. */
const LONG_FORM = [
  '¿A qué hora te levantas y a qué hora te acuestas?',
  '¿En qué trabajas y cuántas horas pasas sentada?',
  '¿Qué deportes has practicado y durante cuánto tiempo?',
  '¿Qué ejercicios te gustan y cuáles prefieres evitar?',
  '¿Tomas alguna medicación?',
  '¿Te has operado alguna vez? Cuéntame de qué y cuándo.',
  '¿Tienes dolor en alguna zona del cuerpo, aunque sea de vez en cuando o solo al hacer un movimiento concreto?',
  '¿Cómo es un día normal de comidas?',
  '¿Cuánto café, té o alcohol tomas a la semana?',
  '¿Qué te ha hecho abandonar otras veces?',
  '¿Quién te apoya en casa?',
  '¿Hay algo más que deba saber?',
].map(question => ({ question }))

const INITIAL_ANSWERS = [
  'Correr la media maratón de Valencia sin parar a caminar.',
  'Tres días, unos 45 minutos. Los fines de semana, algo más.',
  'Un esguince de tobillo hace dos años. A veces todavía molesta.',
  'Una esterilla, dos mancuernas de 6 kg y una banda elástica.',
]
const EATING_ANSWERS = [
  'Café con leche y una tostada con tomate. Con prisas, solo el café.',
  'Ninguna, que yo sepa.',
  'Un litro, más o menos. Los días que corro, algo más.',
]
const answered = (form: (typeof FORMS)[number], answers: readonly string[]) =>
  form.questions.map(({ question }, at) => ({ question, answer: answers[at] }))

function writeForms() {
  FORMS.forEach((form, at) => {
    const isByOwner = at !== 1
    db.Forms.insert({
      ...form,
      owner: isByOwner ? PROFESSIONAL : COLLABORATORS[0]!,
      ownerName: isByOwner ? 'Laura Moreno Gil' : 'Diego Navarro',
      team: PROFESSIONAL,
      createdAt: daysFromNow(-200 + at),
    })
  })
}

const weight = (current: string, t: Date) => ({
  id: BODY_WEIGHT,
  name: 'Peso',
  unit: 'kg',
  current,
  data: [{ t, y: current }],
})
const NO = 'no'

function fillRecord({ personalData, subscriptionData }: Client) {
  Object.assign(personalData, {
    notes: 'Correr una media maratón en primavera.',
    parQ: [NO, NO, NO, NO, 'si', NO, NO],
    initialForm: answered(FORMS[0]!, INITIAL_ANSWERS),
    initialFormCompleted: true,
    initialFormCompletedDate: daysFromNow(-150),
    forms: [
      {
        id: 'sampleForm1',
        name: FORMS[1]!.name,
        questions: answered(FORMS[1]!, EATING_ANSWERS),
        formCompleted: true,
        formCompletedDate: daysFromNow(-40),
      },
      {
        id: 'sampleForm2',
        name: FORMS[2]!.name,
        questions: FORMS[2]!.questions,
        formCompleted: false,
        formCompletedDate: daysFromNow(-2),
      },
      {
        id: 'sampleForm3',
        name: 'Conocerte mejor',
        questions: LONG_FORM,
        formCompleted: false,
        formCompletedDate: daysFromNow(-1),
      },
    ],
  })
  Object.assign(subscriptionData, {
    configChat: { numLimitChat: 40, msgPendingSend: 27 },
    purchasedAddons: [
      { name: 'Análisis de la pisada', price: 60, currency: 'eur', createdAt: daysFromNow(-5) },
      {
        name: 'Reto de otoño',
        price: 30,
        newPrice: 24,
        coupon: { id: 'OTOÑO20' },
        currency: 'eur',
        createdAt: daysFromNow(-80),
      },
    ],
    privateAddonsOffered: [{ addon: 'sampleAddon2' }],
    unreadPurchases: true,
  })
}

const NOTES: [daysAgo: number, owner: string, note: string][] = [
  [90, PROFESSIONAL, 'Prefiere que le escribamos por la tarde.'],
  [30, COLLABORATORS[0]!, 'Molestias en el tobillo derecho:\n- sin saltos esta semana\n- revisar el lunes'],
  [3, PROFESSIONAL, 'Quiere apuntarse a la media maratón. Preparar un plan de 12 semanas.'],
]

/**
 * Writes forms and the records of 60 clients. The sample client has data in every part of the record, the others only
 * have the health questions, height and weight.
 */
export function writeClientRecord() {
  writeForms()
  for (let index = 0; index < 60; index++) {
    db.Clients.change(clientId(index), client => {
      client.evolution = {
        height: String(158 + ((index * 11) % 36)),
        metrics: [weight(String(55 + ((index * 7) % 40)), client.createdAt!)],
      }
      client.personalData.parQ ??= Array.from({ length: 7 }, (_, at) => ((index + at) % 19 ? NO : 'si'))
    })
  }
  db.Clients.change(CLIENT, fillRecord)
  for (const [daysAgo, owner, note] of NOTES) {
    const at = daysFromNow(-daysAgo)
    db.Notes.insert({ clientId: CLIENT, note, owner, createdAt: at, updatedAt: at })
  }
}
