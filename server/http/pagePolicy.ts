import { settings } from '../settings'

interface Service {
  scripts?: string[]
  frames?: string[]
}

/**
 * The outside services whose scripts and frames the page may load. Browsers block all others, so add new services here.
 */
const SERVICES: Record<string, Service> = {
  cardProvider: {
    scripts: ['js.stripe.com', '*.js.stripe.com'],
    frames: ['js.stripe.com', '*.js.stripe.com', 'hooks.stripe.com'],
  },
  supportWidget: {
    scripts: ['app.intercom.io', 'widget.intercom.io', 'js.intercomcdn.com'],
    frames: ['intercom-sheets.com', 'www.intercom-reporting.com'],
  },
  customerService: {
    scripts: [
      '*.hs-scripts.com',
      '*.hs-analytics.net',
      '*.hs-banner.com',
      '*.hsadspixel.net',
      '*.hscollectedforms.net',
      '*.usemessages.com',
    ],
    frames: ['app.hubspot.com'],
  },
  adPixels: {
    scripts: [
      'www.googletagmanager.com',
      'www.googleadservices.com',
      'googleads.g.doubleclick.net',
      'www.google.com',
      'connect.facebook.net',
    ],
    frames: ['www.googletagmanager.com', 'td.doubleclick.net', 'www.facebook.com'],
  },
  lessonForms: { scripts: ['embed.typeform.com'], frames: ['*.typeform.com'] },
  club: { frames: URL.canParse(settings.traloClubPageURL) ? [new URL(settings.traloClubPageURL).host] : [] },
  videoSites: { frames: ['www.youtube.com', 'player.vimeo.com'] },
}

const sourcesOf = (kind: keyof Service) =>
  ["'self'", ...Object.values(SERVICES).flatMap(service => service[kind] ?? [])]
    .map(source => (source.includes('.') ? `https://${source}` : source))
    .join(' ')

/**
 * The Content-Security-Policy of the page. It restricts scripts and frames, but not styles, because themes and printed
 * pages need styles in the markup.
 */
export const PAGE_POLICY = [
  `script-src ${sourcesOf('scripts')}`,
  `frame-src ${sourcesOf('frames')}`,
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'self'",
  "frame-ancestors 'self'",
].join('; ')
