import { fullName } from '@/both/people'
import { professional, teamCollaborators, teamProfessional } from '@/core/whoAmI'

/** Whether the trainer has collaborators. */
export const teamActive = () => !!teamCollaborators.value?.length

const memberWith = (id: string) =>
  [professional.value, teamProfessional.value, ...(teamCollaborators.value ?? [])].find(
    member => member?._id === id,
  )

/** Returns the names of the team members with these ids. Members who have left the team are left out. */
export const getStringCollaborators = (ids: readonly string[] = []) =>
  ids
    .flatMap(id => memberWith(id) ?? [])
    .map(fullName)
    .join(', ')
