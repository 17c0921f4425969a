import { fullName } from '@/both/people'
import { Clients, Professionals } from '@/collections'
import { client, isRole, professional, teamCollaborators } from '@/core/whoAmI'

/** Returns the id that the user has as the author of posts: the id of the client or of the professional. */
export const ownId = () => (isRole('client') ? client.value : professional.value)?._id

export const personOf = (id: string) => {
  const found = Clients.findOne(id)
  if (found) return { name: fullName(found), imageId: found.imgId }
  const member = Professionals.findOne(id) ?? teamCollaborators.value?.find(({ _id }) => _id === id)
  return member && { name: fullName(member), imageId: member.personalData?.images?.profileId ?? undefined }
}

/** Whether the author of a post is a team member, and not a client. */
export const isTeamMember = (id: string) => !Clients.findOne(id)
