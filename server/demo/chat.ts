import type { Message } from '@/both/contract/chat'
import { toSamples, wavOf } from '@/both/wav'
import { now } from '../time/clock'
import { obtainConversation, setRead } from '../areas/chat/conversations'
import { previewOf } from '../areas/chat/sendMessage'
import { storeFile } from '../http/files'
import { db } from '../store/store'
import { CLIENT, clientId, COLLABORATORS, PROFESSIONAL } from './core'

const MINUTE = 60_000
const HOUR = 60 * MINUTE

type Line = [from: string, content: string, more?: Partial<Message>]

/** Writes a conversation whose last message was sent at `end`. */
export function writeConversation(
  one: string,
  other: string,
  lines: readonly Line[],
  end: Date,
  isUnread = false,
) {
  const messages = lines.map(([from, content, more], at): Omit<Message, '_id'> => ({
    from: { _id: from },
    to: { _id: from === one ? other : one },
    type: 'text',
    content,
    createdAt: new Date(end.getTime() - (lines.length - 1 - at) * 7 * MINUTE),
    seen: !isUnread || at < lines.length - 1,
    ...more,
  }))
  for (const message of messages) db.Messages.insert(message)
  const last = messages.at(-1)!
  const id = obtainConversation(one, other)
  const lastDate = db.Conversations.findOne(id)!.lastMessageDate
  if (!lastDate || lastDate < last.createdAt)
    db.Conversations.change(id, draft => Object.assign(draft, previewOf(last)))
  setRead(id, last.from._id, true)
  setRead(id, last.to._id, !isUnread)
}

/** One conversation in each line: the trainer writes the first message, and the client answers. */
const CONVERSATION_TEXTS =
  `¡Hola! ¿Qué tal ha ido la semana?|Bien, aunque el jueves no pude entrenar. ¿Lo paso al sábado?|Claro, muévelo. Si el sábado estás cansada, deja la última serie.
Te he cambiado la rutina: más espalda y menos hombro.|¡Gracias! ¿El remo con cuánto peso?
Hi! How is the knee today?|Much better, thanks. Stairs are fine again.
¿Has podido registrar el peso esta mañana?|Sí, 64,2. Medio kilo menos 🎉
Recuerda beber agua antes del entreno.|Vale 👍
Mañana nos vemos a las 18:00 en el parque.|Llego diez minutos tarde, ¿pasa algo?
¿Qué tal los batidos nuevos?|El de plátano, genial. El de espinacas no lo repito.
Aquí tienes la técnica del peso muerto: https://example.com/peso-muerto.|Lo miro esta noche y te cuento.`
    .split('\n')
    .map(talk => talk.split('|'))

const CONVERSATIONS = 40
const LONG_CONVERSATION = { partner: clientId(1), messages: Number(process.env.DEMO_MESSAGES) || 3000 }

const linesOf = (index: number): Line[] =>
  CONVERSATION_TEXTS[index % CONVERSATION_TEXTS.length]!.map((content, at) => [
    at % 2 ? clientId(index) : PROFESSIONAL,
    content,
  ])

export const longConversation = (partner: string, messages: number): Line[] =>
  Array.from({ length: messages }, (_, at) => {
    const talk = CONVERSATION_TEXTS[Math.floor(at / 2) % CONVERSATION_TEXTS.length]!
    return [at % 2 ? partner : PROFESSIONAL, talk[at % 2]!]
  })

export function writeChat() {
  const ago = (hours: number) => new Date(now().getTime() - hours * HOUR)
  db.Professionals.change(PROFESSIONAL, ({ preferences }) =>
    Object.assign(preferences!.chat!, {
      withAll: 'yes',
      preferencesLimitChat: { limitChat: 'true', limitNumChat: 60 },
      welcomeMsg: '¡Te damos la bienvenida! Escríbenos por aquí cuando lo necesites.',
    }),
  )
  for (let index = 0; index < CONVERSATIONS; index++) {
    if (clientId(index) === LONG_CONVERSATION.partner)
      writeConversation(
        PROFESSIONAL,
        LONG_CONVERSATION.partner,
        longConversation(LONG_CONVERSATION.partner, LONG_CONVERSATION.messages),
        ago(2),
      )
    else writeConversation(PROFESSIONAL, clientId(index), linesOf(index), ago(1 + index * 9), index % 6 === 4)
  }
  const [diego, hannah] = COLLABORATORS as [string, string]
  writeConversation(
    PROFESSIONAL,
    diego,
    [
      [PROFESSIONAL, '¿Puedes llevar tú el grupo de los martes en enero?'],
      [diego, 'Sí, sin problema.'],
    ],
    ago(20),
    true,
  )
  writeConversation(PROFESSIONAL, hannah, [[hannah, 'The new plans are ready for you to look at.']], ago(50))
  const withDiego: Line[] = [
    [diego, '¡Hola! ¿Qué tal el tobillo después del entreno de ayer?'],
    [CLIENT, 'Mucho mejor, gracias. Hoy he salido a caminar 40 minutos.'],
    [diego, 'Genial. Mañana haz solo la parte de fuerza: https://example.com/fuerza-sin-impacto'],
    [CLIENT, 'Perfecto 💪'],
  ]
  writeConversation(diego, CLIENT, withDiego, ago(26))
}

const BREAKFAST =
  '<svg xmlns="http://www.w3.org/2000/svg" width="900" height="675" viewBox="0 0 120 90"><path fill="#d9b38c" d="M0 0h120v90H0z"/>' +
  '<circle cx="60" cy="45" r="34" fill="#fff"/><circle cx="60" cy="45" r="27" fill="#f3ede4"/>' +
  '<path fill="#7a4a21" d="M40 38h26v18H40z"/><path fill="#8fbf5a" d="M42 40h22v14H42z"/>' +
  '<circle cx="74" cy="50" r="9" fill="#fff"/><circle cx="74" cy="50" r="4.5" fill="#f5b82e"/><circle cx="70" cy="33" r="4" fill="#d4342c"/><circle cx="78" cy="36" r="4" fill="#d4342c"/></svg>'

const SAMPLE_RATE = 8000
/** Returns a voice note that contains a few soft tones. */
async function createVoiceNote(seconds: number) {
  const samples = Float32Array.from({ length: seconds * SAMPLE_RATE }, (_, at) => {
    const beat = (at / SAMPLE_RATE) * 3
    const tone = [220, 262, 247, 196][Math.floor(beat) % 4]!
    return 0.2 * Math.sin((beat % 1) * Math.PI) * Math.sin((2 * Math.PI * tone * at) / SAMPLE_RATE)
  })
  return new Uint8Array(await wavOf([toSamples(samples)], SAMPLE_RATE).arrayBuffer())
}

/** Adds a photo and a voice note to the conversation between the trainer and the sample client. */
export async function addChatFiles() {
  const photo = await storeFile('Images', 'desayuno.svg', Buffer.from(BREAKFAST), {
    type: 'chatImage',
    professionalId: PROFESSIONAL,
    clientId: CLIENT,
  })
  const note = await storeFile('VoiceNotes', 'audio.wav', await createVoiceNote(4), {
    from: PROFESSIONAL,
    to: CLIENT,
  })
  return () =>
    writeConversation(
      PROFESSIONAL,
      CLIENT,
      [
        [CLIENT, 'El desayuno de hoy:'],
        [CLIENT, `${photo._id}.svg`, { type: 'photo' }],
        [PROFESSIONAL, note._id, { type: 'audio', duration: '00:04' }],
      ],
      now(),
      true,
    )
}
