/**
 * The page of a lesson in the academy: its video, and a form with a question. Used if no outside form service is set in
 * `formEmbedURL`. The scripts of the page are in `public/forms`.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { escapeMarkup } from '@/both/escapeMarkup'
import { videoOf } from '@/both/videoAddress'
import { refuse } from '../../rights/refuse'
import { sendServicePage } from '../../http/servicePages'
import { db } from '../../store/store'

const lessonOf = (url: string) =>
  db.AcademyCourses.findOne({ 'sessions.url': url })?.sessions.find(lesson => lesson.url === url) ??
  refuse('notFound')

const playerOf = (address: string) => {
  const video = videoOf(address)
  if (!video) return ''
  const player =
    video.site === 'youtube'
      ? `https://www.youtube.com/embed/${video.id}`
      : `https://player.vimeo.com/video/${video.id}`
  return `<iframe src="${player}" title="Vídeo" allowfullscreen></iframe>`
}

export function sendForm(request: IncomingMessage, response: ServerResponse, [url]: string[]) {
  const { nameSession, descSession, video } = lessonOf(url!)
  return sendServicePage(
    request,
    response,
    nameSession,
    `<h1>${escapeMarkup(nameSession)}</h1>${playerOf(video)}<p>${escapeMarkup(descSession)}</p>
    <form><label>¿Qué te llevas de esta lección?<textarea name="answer" rows="3"></textarea></label>
    <button>Enviar</button></form><script src="/forms/form.js"></script>`,
    'es',
  )
}

export function receiveForm(_request: IncomingMessage, response: ServerResponse, [url]: string[]) {
  lessonOf(url!)
  response.writeHead(204).end()
}
