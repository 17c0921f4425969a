/**
 * The signed-in user, with the user's role, documents, team and permissions. All values are reactive. `followMe` is
 * called once, at the start, and keeps them up to date.
 */
import { computed, watch } from 'vue'
import type { Professional, Role } from '@/both/contract/core'
import { isAllowed, PERMISSIONS, roleOf, type Permission } from '@/both/permissions'
import { Clients, Professionals, Users } from '@/collections'
import { accounts, callQuietly, connection, Refused, subscribe } from './connection'
import { sessionKey, type SessionKey } from '@/core/session'

/** For collaborators: the document of the team's owner. */
export const teamProfessional = sessionKey<Professional>('team-professional', {
  keep: 'account',
  endsAtSignOut: true,
})
/** The other team members. Undefined until they have been fetched. */
export const teamCollaborators = sessionKey<Professional[]>('team-collaborators', {
  keep: 'account',
  endsAtSignOut: true,
})
/** The ids of former team members. */
export const formerCollaborators = sessionKey<readonly string[]>('former-collaborators', {
  keep: 'account',
  endsAtSignOut: true,
})

export const user = computed(() => {
  const id = accounts.userId.value
  return id ? Users.findOne(id) : undefined
})

export const role = computed(() => roleOf(user.value?.roles))

/** Whether the user has one of these roles: `isRole('professional,collaborator')`. */
export const isRole = (roles: string) =>
  roles.split(',').some(role => user.value?.roles.includes(role as Role))

const ownDocumentIn = <D>(table: { findOne(selector: { userId: string }): D | undefined }) =>
  computed(() => (accounts.userId.value ? table.findOne({ userId: accounts.userId.value }) : undefined))

/** The user's own document, for professionals and collaborators. */
export const professional = ownDocumentIn(Professionals)
export const client = ownDocumentIn(Clients)

/** The professional whose business the user belongs to. */
export const business = computed(() => {
  if (role.value === 'professional') return professional.value
  if (role.value === 'collaborator') return teamProfessional.value
  return client.value && Professionals.findOne(client.value.subscriptionData.professionalId)
})

/** The owner's settings for collaborators. */
const teamSettings = computed(
  () => (business.value?.preferences?.colab ?? {}) as { readonly [setting: string]: unknown },
)

/** Whether the user has each permission: `permissions.value.addForms`. Owners have all of them. */
export const permissions = computed(
  () =>
    Object.fromEntries(
      PERMISSIONS.map(name => [name, isAllowed(name, role.value, business.value)]),
    ) as Record<Permission, boolean>,
)

/** Whether the team's owner must approve the library items of collaborators. */
export const libraryNeedsApproval = computed(
  () => role.value !== 'client' && !!teamSettings.value.validateContent,
)

/** Whether library items that the user creates need the owner's approval. */
export const needsApproval = computed(() => role.value === 'collaborator' && libraryNeedsApproval.value)

/** Waits for the answer to a call, and stores it in `key`, unless another user has signed in since the call. */
const fetchInto = async <T>(key: SessionKey<T>, answer: Promise<T>) => {
  const requestedBy = accounts.userId.value
  try {
    const value = await answer
    if (accounts.userId.value === requestedBy) key.set(value)
  } catch (error) {
    // A lost connection is not logged: the data is fetched again after the next connection.
    if (error instanceof Refused) console.error(`${key.name} could not be fetched`, error)
  }
}

/** Fetches the current members of the team, with figures about their work, and the ids of former members. */
export const fetchCollaborators = (ownerId = business.value?._id) => {
  const member = role.value === 'professional' ? { userId: user.value!._id } : { profId: ownerId! }
  return Promise.all([
    fetchInto(teamCollaborators, callQuietly('allCollaborators', member)),
    fetchInto(formerCollaborators, callQuietly('formerCollaborators')),
  ])
}

/** Keeps the user's document, team and logo up to date for as long as the application runs. */
export const followMe = () => {
  // While the role is unknown, the page requests a professional's and a client's profile. One of them is empty. Waiting
  // for the role would take longer.
  subscribe('professionalProfile', () => (accounts.userId.value && !isRole('client') ? [] : undefined))
  subscribe('clientProfileByUserIdBasic', () => {
    const { value: userId } = accounts.userId
    return userId && !isRole('professional,collaborator') ? [userId] : undefined
  })
  // Screens look up logos in the cache by their id, without a subscription of their own.
  subscribe('defaultLogo')
  subscribe('profLogo')
  const teamId = () => professional.value?.subscriptionData?.teamProfessional ?? professional.value?._id
  // Fetches the team again after each reconnection, because the previous answer may have been lost.
  watch(
    () => connection.state.value === 'online' && teamId(),
    id => id && void fetchCollaborators(id),
    { immediate: true },
  )
  // Collaborators subscribe to the owner's document, because the owner can change their permissions at any time.
  const team = subscribe('teamProfessional', () => (isRole('collaborator') ? [] : undefined))
  watch(
    () => team.find(Professionals)[0],
    owner => owner && teamProfessional.set(owner),
    { immediate: true },
  )
}
