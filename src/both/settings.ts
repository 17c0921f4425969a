/** The public settings of a deployment. The server puts them into the page as `<script id="settings">`. */
export interface Settings {
  currencies: { name: string; symbol: string }[]
  /** Code and display name of each language that can be chosen. */
  languages: [code: string, text: string][]
  /** "app" or, in a branded build, the subdomain of the business. */
  subdomain: string
  appVersion: string
  /** The card provider's publishable key. */
  stripe: string
  stripe_client_id: string
  /** The page on which a business connects its account at the card provider. Default: a test page of this server. */
  stripeConnectURL: string
  ipinfoToken: string
  hubspot: string
  /** The account at the support chat. The help entries in the menus open this chat. */
  supportAccount: string
  /** The platform's accounts for analytics and advertising, used on the page where trainers sign up. */
  analyticsProperty: string
  adsAccount: string
  tagContainer: string
  zoomClientId: string
  /** The page to which the meeting service returns users: the live sessions or the settings. */
  zoomRedirectURL: string
  /** The page on which a meeting account is connected. Default: a test page of this server. */
  zoomConnectURL: string
  /** The id of the default logo in `Images`. */
  logoDefaultId: string
  calendyURL_ES: string
  calendyURL_EN: string
  newsURL: string
  /** A video in Spanish that explains the payments. Empty: no video. */
  paymentsVideoURL: string
  /** The `subdomain` of a business that has its own domain, and one sign-in page for all roles. */
  customDomainSubdomain: string
  /** The domain of the public pages of businesses with their own app, without ".es" or ".com". */
  landingWebDomain: string
  /** The part after the subdomain in the address of a new business, such as ".example.com". */
  defaultDomain: string
  /**
   * The pages of the platform's club for professionals, and of the club's opening event. Default: test pages of this
   * server.
   */
  traloClubPageURL: string
  traloClubEventURL: string
  /** Courses that the academy shows as new. */
  academyNewCourseIds: string[]
  /** The picture for the offer of all courses together. */
  academyPackImage: string
  /** The script that shows forms in the lessons of the academy, with https. Default: a test script of this server. */
  formEmbedURL: string
  /** The web page of the source of the food data, and the ids of the users who see a link to this page. */
  foodDataURL: string
  foodDataReaders: string[]
  /** The public web address of the platform, without a slash at the end. Default: the address of the page. */
  platformAppURL: string
  /** The platform's own app for clients in each store. */
  defaultLinkToStores: { android: string; ios: string }
  /** The package name of a phone app. Clients who sign up in this app are not asked to download an app. */
  checkoutCompletedSkipPackage: string
  /**
   * The subdomain of a business. Its sign-up page shows a link to the sign-in page, even to visitors without an
   * account.
   */
  signInLinkSubdomain: string
  /** The subdomain of a business, and the website (with https) that its clients can open from the "More" screen. */
  websiteSubdomain: string
  websiteURL: string
  /** The phone apps that businesses publish under their own name. Clients who sign up in such an app get its `tag`. */
  whiteLabelApps: { packageName: string; subdomain: string; tag: string }[]
}
