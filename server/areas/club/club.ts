import type { IncomingMessage, ServerResponse } from 'node:http'
import { defineMethods } from '../../connection/methods'
import { ownProfile } from '../../connection/rights'
import { sendServicePage } from '../../http/servicePages'
import { db } from '../../store/store'

export const methods = defineMethods({
  getTraloClub(caller, { profId }) {
    const { _id } = ownProfile(caller, profId)
    db.Professionals.change(_id, draft => (draft.traloClub = { ...draft.traloClub, active: true }))
  },
})

/** The pages that replace the club's own website. */
const PAGES: Record<string, [title: string, content: string]> = {
  'lp-traloclub-main': [
    'TraloClub',
    `<h1>Bienvenido a TraloClub</h1>
    <p>Esta página ocupa el lugar de la web del club.</p>
    <p><strong>Próximos encuentros</strong><br>Desayuno en línea: cómo poner precio a tus planes.<br>Tarde abierta: vuestras dudas sobre captación.</p>
    <p><strong>Ventajas</strong><br>Descuentos en material, seguros y formación para socios.</p>`,
  ],
  'lp-traloclub-launch-event': [
    'Fiesta de lanzamiento',
    `<h1>Fiesta de lanzamiento de TraloClub</h1>
    <p>Esta página ocupa el lugar de la web del club.</p>
    <p>Una tarde para conocernos, con charlas cortas y mucha conversación. Entrada libre para profesionales.</p>`,
  ],
}

export const sendClubPage = (request: IncomingMessage, response: ServerResponse, [page]: string[]) =>
  sendServicePage(request, response, ...PAGES[page!]!)
