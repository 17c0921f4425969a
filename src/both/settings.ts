/** The public settings of a deployment. The server puts them into the page as `<script id="settings">`. */
export interface Settings {
  currencies: { name: string; symbol: string }[]
  /** Code and display name of each language that can be chosen. */
  languages: [code: string, text: string][]
  /** "app", or the professional's own in a branded build. */
  subdomain: string
  appVersion: string
  /** The card provider's publishable key. */
  stripe: string
  stripe_client_id: string
  /** Where a business connects its account at the card provider; without it, at this server's stand-in. */
  stripeConnectURL: string
  ipinfoToken: string
  hubspot: string
  /** The account at the support chat, which the help entries open. */
  supportAccount: string
  /** What the platform measures where trainers open an account: its analytics, its own ads, its container of tags. */
  analyticsProperty: string
  adsAccount: string
  tagContainer: string
  zoomClientId: string
  /** Where the meeting service sends people back to: the page of the live sessions, or that of the settings. */
  zoomRedirectURL: string
  /** Where a meeting account is connected; without it, at this server's stand-in. */
  zoomConnectURL: string
  /** The id in `Images`. */
  logoDefaultId: string
  calendyURL_ES: string
  calendyURL_EN: string
  newsURL: string
  /** A video in Spanish that explains the payments; without it, none is shown. */
  paymentsVideoURL: string
  /** The `subdomain` of the one professional with a domain of their own. */
  customDomainSubdomain: string
  /** Where the public pages are of those who have an app of their own, without its ".es" or ".com". */
  landingWebDomain: string
  /** Ends the address of a professional's public pages when they have no domain of their own. */
  defaultDomain: string
  /** The club's page, and that of its opening event; without them, this server's stand-ins. */
  traloClubPageURL: string
  traloClubEventURL: string
  /** Courses that the academy shows as new. */
  academyNewCourseIds: string[]
  /** The picture of all courses together. */
  academyPackImage: string
  /** By https, the script that shows the forms of the academy's lessons; without it, this server's stand-in. */
  formEmbedURL: string
  /** The public tables from which the data of the foods come, and the users who are told of them. */
  foodDataURL: string
  foodDataReaders: string[]
  /** The platform's public web address, without a slash at its end; without it, that of the page. */
  platformAppURL: string
  /** The platform's own app for clients in each store. */
  defaultLinkToStores: { android: string; ios: string }
  /** The phone app in which nobody is asked to download one after the sign-up, by its package name. */
  checkoutCompletedSkipPackage: string
  /** The sub-domain whose sign-up page also leads to the sign-in. */
  signInLinkSubdomain: string
  /** Phone apps that professionals publish under a name of their own; `tag` marks who signs up from there. */
  whiteLabelApps: { packageName: string; subdomain: string; tag: string }[]
}
