/**
 * Simulated pages of outside services, such as the card provider. On these pages, users connect their account at the
 * service to the platform.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Language } from '@/both/contract/core'
import { refuse } from '../rights/refuse'
import { sendContent, typeOf } from './content'

const style = `
  body { display: grid; place-content: center; min-height: 100dvh; margin: 0; padding: 24px; box-sizing: border-box;
    font: 16px/1.5 system-ui, sans-serif; color: #1f2933; background: #f4f6f8 }
  main { max-width: 26rem; padding: 32px; border-radius: 12px; background: #fff; box-shadow: 0 1px 4px #0002 }
  h1 { margin: 0 0 12px; font-size: 22px } p { margin: 0 0 20px; overflow-wrap: anywhere } dd { margin: 0 0 12px; font-size: 20px }
  button, a { display: block; box-sizing: border-box; width: 100%; padding: 12px; border: 0; border-radius: 8px; font: inherit; text-align: center }
  iframe { width: 100%; aspect-ratio: 16 / 9; border: 0 } textarea { box-sizing: border-box; width: 100%; margin: 8px 0; font: inherit }
  button { color: #fff; background: #4338ca; cursor: pointer } .other { margin-top: 8px; color: #4338ca; background: #eef } a { margin-top: 8px; color: #4338ca }`

/** The language of the reader's browser. Outside services do not know the language that the user has chosen here. */
export const browserLanguage = ({ headers }: IncomingMessage): Language =>
  /^(es\b|$)/i.test(headers['accept-language'] ?? '') ? 'es' : 'en'

export const sendServicePage = (
  request: IncomingMessage,
  response: ServerResponse,
  title: string,
  content: string,
  language = browserLanguage(request),
) => {
  const head = `<meta name="viewport" content="width=device-width"><title>${title}</title><style>${style}</style>`
  const html = `<!doctype html><html lang="${language}"><head><meta charset="utf-8">${head}</head><body><main>${content}</main></body></html>`
  return sendContent(request, response, html, { type: typeOf('page.html') })
}

/**
 * Reads the request of a user who wants to connect an account at an outside service. `returnWith` returns the address
 * to which the service sends the user back, with the given answer as query parameters.
 */
export const readAuthorizationRequest = (request: IncomingMessage) => {
  const { searchParams, search } = new URL(request.url!, 'http://server')
  const given = searchParams.get('redirect_uri') ?? ''
  const back = URL.canParse(given) && new URL(given)
  // The answer contains a secret code, so it is only sent to pages of the platform. The protocol is checked, too,
  // because `javascript:` addresses can have a host.
  if (!back || !/^https?:$/.test(back.protocol) || back.host !== request.headers.host)
    return refuse('badInput')
  const returnWith = (answer: Record<string, string>) => {
    const address = new URL(back)
    for (const [name, value] of Object.entries({ ...answer, state: searchParams.get('state') ?? '' }))
      address.searchParams.set(name, value)
    return address.href
  }
  return { returnWith, search, searchParams, origin: back.origin }
}
