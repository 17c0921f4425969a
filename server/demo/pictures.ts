import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import { storeFile } from '../http/files'
import { db } from '../store/store'
import { clientId, COLLABORATORS, PROFESSIONAL } from './core'
import { people } from './people'

const pick = (values: string, index: number) => values.split(' ')[index % values.split(' ').length]!

/** Draws a simple portrait, which differs for each index. */
const portrait = (index: number) => {
  const ground = pick('#dbeafe #fde68a #bbf7d0 #fbcfe8 #e9d5ff #fed7aa #cffafe', index)
  const skin = pick('#f2c9a5 #e0a57c #c68656 #8d5a3b #f6d7bd', index * 3)
  const hair = pick('#2b1d14 #5b3a21 #a8692f #d9a441 #8a8f98 #1f2937', index * 5)
  const shirt = pick('#0f766e #334155 #be123c #1d4ed8 #7c3aed #15803d', index * 7)
  const longHair = index % 2 ? '' : `<rect x="60" y="76" width="80" height="72" rx="26" fill="${hair}"/>`
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200"><path fill="${ground}" d="M0 0h200v200H0z"/>` +
    `${longHair}<path fill="${shirt}" d="M28 200c0-44 32-62 72-62s72 18 72 62z"/>` +
    `<path fill="${skin}" d="M86 112h28v30a14 14 0 0 1-28 0z"/><circle cx="100" cy="86" r="36" fill="${skin}"/>` +
    `<path fill="${hair}" d="M62 88c-6-34 14-50 38-50s44 16 38 50c-6-22-18-28-38-28s-32 6-38 28z"/></svg>`
  )
}

const LOGO =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 218 80" fill="none" stroke="#0f766e">' +
  '<path stroke-width="9" stroke-linejoin="round" stroke-linecap="round" d="M12 64V20l22 26 22-26v44"/>' +
  '<text x="76" y="52" textLength="134" font-family="Verdana, sans-serif" font-size="34" fill="#0f766e" stroke="none">Moreno</text>' +
  '</svg>'

const picture = async (svg: string, type: string, client?: string) => {
  const meta = { type, professionalId: PROFESSIONAL, team: PROFESSIONAL, clientId: client }
  return (await storeFile('Images', `${type}.svg`, Buffer.from(svg), meta))._id
}

/** Adds the logo of the business, and portraits of the team and of most clients. */
export async function addPictures() {
  const logoId = await picture(LOGO, 'logo')
  const drawFace = (_: unknown, index: number) =>
    picture(portrait(index), 'profilePhoto', people[index] && clientId(index))
  const faces = await Promise.all([...people, PROFESSIONAL, ...COLLABORATORS].map(drawFace))
  const [ownerId, ...memberIds] = faces.splice(people.length)
  return () => {
    const show = (id: string, images: NonNullable<Professional['personalData']>['images']) =>
      db.Professionals.change(id, ({ personalData }) => Object.assign(personalData!, { images }))
    show(PROFESSIONAL, { logoId, profileId: ownerId })
    COLLABORATORS.forEach((id, index) => show(id, { profileId: memberIds[index] }))
    faces.forEach((imgId, index) => {
      if (index % 4 !== 3) db.Clients.change(clientId(index), (client: Client) => (client.imgId = imgId))
    })
  }
}
