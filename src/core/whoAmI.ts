import { computed, watch } from 'vue'
import type { Professional, Role } from '@/both/contract/core'
import { isAllowed, PERMISSIONS, roleOf, type Permission } from '@/both/permissions'
import { Clients, Professionals, Users } from '@/collections'
import { accounts, callQuietly, connection, Refused, subscribe } from './connection'
import { sessionKey, type SessionKey } from '@/core/session'

/** Of a collaborator: the document of the team's owner. */
export const teamProfessional = sessionKey<Professional>('team-professional', {
  keep: 'account',
  endsAtSignOut: true,
})
/** The team's other members; an empty list for a team without any, unset until it has been asked for. */
export const teamCollaborators = sessionKey<Professional[]>('team-collaborators', {
  keep: 'account',
  endsAtSignOut: true,
})
/** The ids of those who have left my team. */
export const formerCollaborators = sessionKey<readonly string[]>('former-collaborators', {
  keep: 'account',
  endsAtSignOut: true,
})

export const user = computed(() => {
  const id = accounts.userId.value
  return id ? Users.findOne(id) : undefined
})

export const role = computed(() => roleOf(user.value?.roles))

/** Whether I have one of these roles: `isRole('professional,collaborator')`. */
export const isRole = (roles: string) =>
  roles.split(',').some(role => user.value?.roles.includes(role as Role))

const ownIn = <D>(table: { findOne(selector: { userId: string }): D | undefined }) =>
  computed(() => (accounts.userId.value ? table.findOne({ userId: accounts.userId.value }) : undefined))

/** My own document as a professional or a collaborator. */
export const professional = ownIn(Professionals)
export const client = ownIn(Clients)

/** The professional whose business I belong to. */
export const business = computed(() => {
  if (role.value === 'professional') return professional.value
  if (role.value === 'collaborator') return teamProfessional.value
  return client.value && Professionals.findOne(client.value.subscriptionData.professionalId)
})

/** What the owner has settled for the collaborators. */
const teamSettings = computed(
  () => (business.value?.preferences?.colab ?? {}) as { readonly [setting: string]: unknown },
)

/** Owners may do everything: `permissions.value.addForms`. */
export const permissions = computed(
  () =>
    Object.fromEntries(
      PERMISSIONS.map(name => [name, isAllowed(name, role.value, business.value)]),
    ) as Record<Permission, boolean>,
)

/** Whether the team's owner approves what collaborators put into the library. */
export const libraryNeedsApproval = computed(
  () => role.value !== 'client' && !!teamSettings.value.validateContent,
)

/** Whether what I make goes to the owner first. */
export const needsApproval = computed(() => role.value === 'collaborator' && libraryNeedsApproval.value)

/** The answer is for whoever has asked, and for nobody who has signed in meanwhile. */
const fetchInto = async <T>(key: SessionKey<T>, answer: Promise<T>) => {
  const askedBy = accounts.userId.value
  try {
    const value = await answer
    if (accounts.userId.value === askedBy) key.set(value)
  } catch (error) {
    // Without a connection there is nothing to tell: it is asked again when there is one.
    if (error instanceof Refused) console.error(`${key.name} could not be fetched`, error)
  }
}

/** Brings the others of my team to hand, with their present figures. */
export const fetchCollaborators = (ownerId = business.value?._id) => {
  const asked = role.value === 'professional' ? { userId: user.value!._id } : { profId: ownerId! }
  return Promise.all([
    fetchInto(teamCollaborators, callQuietly('allCollaborators', asked)),
    fetchInto(formerCollaborators, callQuietly('formerCollaborators')),
  ])
}

/** Keeps my own document, my team and its logo at hand for as long as the application runs. */
export const followMe = () => {
  // Until the role is known both are asked for: one of them has nothing to tell, and the other comes sooner.
  subscribe('professionalProfile', () => (accounts.userId.value && !isRole('client') ? [] : undefined))
  subscribe('clientProfileByUserIdBasic', () => {
    const { value: userId } = accounts.userId
    return userId && !isRole('professional,collaborator') ? [userId] : undefined
  })
  // Every screen finds logos by their id alone.
  subscribe('defaultLogo')
  subscribe('profLogo')
  const teamId = () => professional.value?.subscriptionData?.teamProfessional ?? professional.value?._id
  // A new connection asks again: on the old one the answer may have been lost.
  watch(
    () => connection.state.value === 'online' && teamId(),
    id => id && void fetchCollaborators(id),
    { immediate: true },
  )
  // Followed, since the owner may change what collaborators may do while their page is open.
  const team = subscribe('teamProfessional', () => (isRole('collaborator') ? [] : undefined))
  watch(
    () => team.find(Professionals)[0],
    owner => owner && teamProfessional.set(owner),
    { immediate: true },
  )
}
