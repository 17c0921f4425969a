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
  ipinfoToken: string
  hubspot: string
  zoomClientId: string
  zoomRedirectURL: string
  /** The id in `Images`. */
  logoDefaultId: string
  calendyURL_ES: string
  calendyURL_EN: string
  newsURL: string
}
