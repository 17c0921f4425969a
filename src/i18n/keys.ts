/** The types of all files with texts, by the first word of their keys. Add a line for each new file. */
interface Texts {
  academy: typeof import('./es/academy.json')
  appointments: typeof import('./es/appointments.json')
  billing: typeof import('./es/billing.json')
  cancelpolicy: typeof import('./es/cancelpolicy.json')
  chat: typeof import('./es/chat.json')
  checkoutNoVacancies: typeof import('./es/checkoutNoVacancies.json')
  checkoutcompleted: typeof import('./es/checkoutcompleted.json')
  clients: typeof import('./es/clients.json')
  cookiespolicy: typeof import('./es/cookiespolicy.json')
  createEventFlow: typeof import('./es/createEventFlow.json')
  dashboard: typeof import('./es/dashboard.json')
  errorlinkproduct: typeof import('./es/errorlinkproduct.json')
  fields: typeof import('./es/fields.json')
  forgotpwdtralo: typeof import('./es/forgotpwdtralo.json')
  frame: typeof import('./es/frame.json')
  generalwords: typeof import('./es/generalwords.json')
  home: typeof import('./es/home.json')
  invitationcollaborators: typeof import('./es/invitationcollaborators.json')
  kit: typeof import('./es/kit.json')
  landingpage: typeof import('./es/landingpage.json')
  leads: typeof import('./es/leads.json')
  library: typeof import('./es/library.json')
  loginclients: typeof import('./es/loginclients.json')
  logintralo: typeof import('./es/logintralo.json')
  modals: typeof import('./es/modals.json')
  newphotos: typeof import('./es/newphotos.json')
  payments: typeof import('./es/payments.json')
  profactivate: typeof import('./es/profactivate.json')
  professionalmore: typeof import('./es/professionalmore.json')
  profileprof: typeof import('./es/profileprof.json')
  referrals: typeof import('./es/referrals.json')
  referralsdashboard: typeof import('./es/referralsdashboard.json')
  refusals: typeof import('./es/refusals.json')
  registertralo: typeof import('./es/registertralo.json')
  resetpassword: typeof import('./es/resetpassword.json')
  sessionTypes: typeof import('./es/sessionTypes.json')
  settings: typeof import('./es/settings.json')
  singupform: typeof import('./es/singupform.json')
  styleresources: typeof import('./es/styleresources.json')
  team: typeof import('./es/team.json')
  termnsconditions: typeof import('./es/termnsconditions.json')
  traloclub: typeof import('./es/traloclub.json')
  usersSelectorComponent: typeof import('./es/usersSelectorComponent.json')
}

/** The texts that only the server uses, for example in mails. Pages do not load them. */
export interface ServerTexts {
  accounts: typeof import('./es/server/accounts.json')
  agenda: typeof import('./es/server/agenda.json')
  clients: typeof import('./es/server/clients.json')
  library: typeof import('./es/server/library.json')
  mails: typeof import('./es/server/mails.json')
  notes: typeof import('./es/server/notes.json')
  notices: typeof import('./es/server/notices.json')
  payments: typeof import('./es/server/payments.json')
  planForClient: typeof import('./es/server/planForClient.json')
  planForOwner: typeof import('./es/server/planForOwner.json')
  services: typeof import('./es/server/services.json')
  sessions: typeof import('./es/server/sessions.json')
}

/** The keys in a group of texts, with dots between their parts: "table.NORESULTS". */
type KeysIn<Group> = {
  [Name in keyof Group & string]: Group[Name] extends string ? Name : `${Name}.${KeysIn<Group[Name]>}`
}[keyof Group & string]

/** The key of a text, such as "clients.table.NORESULTS". */
export type TextKey = KeysIn<Texts>

/** The second part of a key, after a given start: "NORESULTS" for the start "clients.table". */
export type KeyAfter<Start extends string> = TextKey extends infer Key
  ? Key extends `${Start}.${infer Rest}`
    ? Rest
    : never
  : never
