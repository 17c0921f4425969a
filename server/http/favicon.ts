import type { IncomingMessage, ServerResponse } from 'node:http'
import { brandVariables } from '@/both/brandColors'
import { escapeMarkup } from '@/both/escapeMarkup'
import { db } from '../store/store'
import { sendContent, typeOf } from './content'
import { createCache } from './cache'
import { drawnAsPng } from './pictures'

const SIDE = 64

/** Draws the first letter of the business on its brand color. Without a business, draws the logo of the platform. */
const draw = (letter: string | undefined, colors: Record<string, string>) => {
  const { '--brand': ground = '#0f766e', '--on-brand': ink = '#ffffff' } = colors
  const sign = letter
    ? `<text x="32" y="45" text-anchor="middle" font-family="Montserrat, Verdana, sans-serif" font-weight="700" font-size="38" fill="${ink}">${escapeMarkup(letter)}</text>`
    : `<path d="M43 22c-3-4-8-6-13-6-6 0-11 3-11 8 0 11 25 5 25 16 0 5-5 8-12 8-6 0-11-2-14-6" fill="none" stroke="${ink}" stroke-width="6" stroke-linecap="round"/>`
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><rect width="64" height="64" rx="16" fill="${ground}"/>${sign}</svg>`
}

const drawn = createCache<Buffer>(500)

export const sendFavicon = async (
  request: IncomingMessage,
  response: ServerResponse,
  [subdomain]: string[],
) => {
  const { business, colorBackground, colorText } =
    db.Professionals.findOne({ 'personalData.subdomain': subdomain })?.personalData ?? {}
  const svg = draw([...(business?.trim() ?? '')][0], brandVariables(colorBackground, colorText))
  const picture = await drawn(svg, () => drawnAsPng(svg, SIDE))
  return sendContent(request, response, picture, { type: typeOf('favicon.png') })
}
