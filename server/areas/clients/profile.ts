import type { ClientInfo, ClientProfile } from '@/both/contract/clientRecord'
import type { Client } from '@/both/contract/clients'
import { comparable } from '@/both/defaultWords'
import { removeUndefined, type Complete } from '@/both/fields'
import { servicesToStore } from '@/both/storedWords'
import { applyChanges } from '../../connection/edits'
import { db } from '../../store/store'

/**
 * Removes the personal fields from a profile that the page has sent. If the caller may not read these fields, the page
 * shows them empty, and saving would delete the stored values.
 */
export const withoutPersonalFields = ({ name, surname, mode, archivedAt }: ClientProfile) => ({
  name,
  surname,
  mode,
  archivedAt,
})

const inCapitals = (name = '') => name.trim().toUpperCase()

/** Returns the profile of a client in the format in which the page sends it. */
const profileOf = ({
  personalData,
  subscriptionData,
  evolution,
  tags = [],
}: Client): Complete<ClientProfile> => ({
  name: inCapitals(personalData.name),
  surname: inCapitals(personalData.surname),
  nickName: personalData.nickName ?? '',
  email: personalData.email ?? '',
  phone: personalData.phone ?? '',
  birthdate: personalData.birthdate?.toISOString().slice(0, 10) ?? '',
  gender: personalData.gender ?? '',
  height: String(evolution?.height ?? ''),
  notes: comparable(personalData.notes),
  mode: subscriptionData.mode,
  archivedAt: subscriptionData.archivedAt,
  services: servicesToStore(personalData.services),
  tags: [...tags],
})

/**
 * Returns the changes to store. `start`: the profile that the page had loaded. `edited`: the profile after the edit.
 */
export const findProfileChanges = (client: Client, start: ClientProfile | undefined, edited: ClientProfile) =>
  applyChanges(profileOf(client), start && withComparableGoal(start), withComparableGoal(edited))
/**
 * Makes the goal (`notes`) comparable. The page shows default goals in the language of the user, and a translated goal
 * must not count as a change.
 */
const withComparableGoal = (profile: ClientProfile): ClientProfile => ({
  ...profile,
  notes: profile.notes && comparable(profile.notes),
})

export function applyProfileChanges(client: Client, changes: ClientProfile) {
  // The email, the tags and `archivedAt` are stored by `updateClientAccount`, because other data depends on them.
  const { email: _email, tags: _tags, archivedAt: _archivedAt, ...ownFields } = changes
  const { birthdate, height, mode, services, ...others } = ownFields
  const { personalData, subscriptionData } = client
  Object.assign(personalData, removeUndefined(others))
  if (birthdate !== undefined)
    personalData.birthdate = birthdate ? new Date(`${birthdate}T00:00Z`) : undefined
  if (height !== undefined) client.evolution = { ...client.evolution, height }
  if (mode) subscriptionData.mode = mode
  if (services) personalData.services = servicesToStore(services)
}

/** The fields of the profile that clients cannot change themselves. They change their email by a link in a mail. */
const FIXED_FOR_CLIENTS = {
  email: undefined,
  gender: undefined,
  mode: undefined,
  archivedAt: undefined,
  services: undefined,
  tags: undefined,
}
export function updateOwnAccount(
  client: Client,
  { name, surname, nickName, birthdate, notes, phone, height, language }: Omit<ClientInfo, '_id'>,
  photo?: string,
  start?: ClientProfile,
) {
  const edited: Complete<ClientProfile> = {
    name,
    surname,
    nickName,
    birthdate,
    notes,
    phone,
    height,
    ...FIXED_FOR_CLIENTS,
  }
  const changes = findProfileChanges(client, start, edited)
  const isOwnPhoto = !!photo && !!db.Images.findOne({ _id: photo, userId: client.userId })
  db.Clients.change(client._id, draft => {
    applyProfileChanges(draft, changes)
    if (isOwnPhoto) draft.imgId = photo
    if (language) draft.settings = { ...draft.settings, language }
  })
  if (language) db.Users.change(client.userId!, user => (user.profile = { ...user.profile, language }))
}
