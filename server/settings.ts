/**
 * The public settings of a deployment, such as currencies and keys of outside services. Each can be set by an
 * environment variable. The page gets them as JSON in its HTML.
 */
import type { Settings } from '@/both/settings'
import { version } from '../package.json'

const defaults: Settings = {
  currencies: [
    { name: 'eur', symbol: '€' },
    { name: 'gbp', symbol: '£' },
    { name: 'usd', symbol: '$' },
    { name: 'mxn', symbol: 'MX$' },
  ],
  languages: [
    ['es', 'Español'],
    ['en', 'English'],
  ],
  subdomain: 'app',
  appVersion: version,
  stripe: '',
  stripe_client_id: '',
  stripeConnectURL: '',
  ipinfoToken: '',
  hubspot: '',
  supportAccount: '',
  analyticsProperty: '',
  adsAccount: '',
  tagContainer: '',
  zoomClientId: '',
  zoomRedirectURL: '',
  zoomConnectURL: '',
  logoDefaultId: 'defaultLogo',
  calendyURL_ES: 'https://example.com/es/cita',
  calendyURL_EN: 'https://example.com/en/appointment',
  newsURL: 'https://example.com/news',
  paymentsVideoURL: '',
  customDomainSubdomain: '',
  landingWebDomain: 'example',
  defaultDomain: '.example.com',
  traloClubPageURL: '',
  traloClubEventURL: '',
  academyNewCourseIds: ['course5', 'course6', 'course7', 'course8'],
  academyPackImage: '/img/academy-pack.svg',
  formEmbedURL: '',
  foodDataURL: 'https://example.com/foods',
  foodDataReaders: [],
  platformAppURL: '',
  defaultLinkToStores: {
    android: 'https://play.google.com/store/apps',
    ios: 'https://apps.apple.com/',
  },
  checkoutCompletedSkipPackage: '',
  signInLinkSubdomain: '',
  websiteSubdomain: '',
  websiteURL: '',
  whiteLabelApps: [{ packageName: 'com.example.moreno', subdomain: 'demo', tag: 'Online' }],
}

/** Returns the name of the environment variable for a setting: `zoomRedirectURL` is set by ZOOM_REDIRECT_URL. */
const variableOf = (setting: string) => setting.replace(/([a-z])([A-Z])/g, '$1_$2').toUpperCase()

/** Former names of settings. Deployments may still set the environment variables with these names. */
const FORMER_NAMES: Record<string, string> = {
  platformAppURL: 'webAddress',
  traloClubPageURL: 'clubURL',
  traloClubEventURL: 'clubEventURL',
}

const valueOf = (setting: string, defaultValue: unknown) => {
  const fromEnvironment = [setting, FORMER_NAMES[setting] ?? setting]
    .map(name => process.env[variableOf(name)])
    .find(value => value !== undefined)
  if (fromEnvironment === undefined) return defaultValue
  return typeof defaultValue === 'string' ? fromEnvironment : JSON.parse(fromEnvironment)
}

export const settings = Object.fromEntries(
  Object.entries(defaults).map(([setting, usual]) => [setting, valueOf(setting, usual)]),
) as unknown as Settings

/** Adds the settings to the HTML of the page. "<" is escaped, so that no value can end the script element. */
export const renderSettings = (html: string) => {
  const json = JSON.stringify(settings).replaceAll('<', '\\u003c')
  return html.replace(
    '</head>',
    () => `<script type="application/json" id="settings">${json}</script></head>`,
  )
}
