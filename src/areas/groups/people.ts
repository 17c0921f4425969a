import { fullName } from '@/both/people'
import { Clients, Professionals } from '@/collections'
import { client, isRole, professional, teamCollaborators } from '@/core/whoAmI'

/** By which the authors of posts are known: the id of the own document. */
export const ownId = () => (isRole('client') ? client.value : professional.value)?._id

export const personOf = (id: string) => {
  const found = Clients.findOne(id)
  if (found) return { name: fullName(found), imageId: found.imgId }
  const member = Professionals.findOne(id) ?? teamCollaborators.value?.find(({ _id }) => _id === id)
  return member && { name: fullName(member), imageId: member.personalData?.images?.profileId ?? undefined }
}

/** Whether somebody belongs to the team: clients have a document of their own kind. */
export const isOfTeam = (id: string) => !Clients.findOne(id)
