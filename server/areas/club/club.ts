import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Language } from '@/both/contract/core'
import { defineMethods } from '../../connection/methods'
import { ownProfile } from '../../rights/rights'
import { browserLanguage, sendServicePage } from '../../http/servicePages'
import { db } from '../../store/store'
import { serverText } from '../../texts'

export const methods = defineMethods({
  getTraloClub(caller, { profId }) {
    const { _id } = ownProfile(caller, profId)
    db.Professionals.change(_id, draft => (draft.traloClub = { ...draft.traloClub, active: true }))
  },
})

/** Returns the title and the content of each page that replaces a page of the club's own website. */
const pagesIn = (language: Language): Record<string, [title: string, content: string]> => {
  const club = serverText('services.club')[language]
  const party = serverText('services.clubParty')[language]
  return {
    'lp-traloclub-main': [
      club.title,
      `<h1>${club.title}</h1><p>${club.text}</p>
      <p><strong>${club.meetings}</strong><br>${club.meeting1}<br>${club.meeting2}</p>
      <p><strong>${club.benefits}</strong><br>${club.benefit}</p>`,
    ],
    'lp-traloclub-launch-event': [
      party.title,
      `<h1>${party.title}</h1><p>${party.text}</p><p>${party.invitation}</p>`,
    ],
  }
}

export const sendClubPage = (request: IncomingMessage, response: ServerResponse, [page]: string[]) =>
  sendServicePage(request, response, ...pagesIn(browserLanguage(request))[page!]!)
