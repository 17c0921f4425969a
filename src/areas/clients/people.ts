import { fullName } from '@/both/people'
import { professional, teamCollaborators, teamProfessional } from '@/core/whoAmI'

/** Whether there is a team to share the clients with. */
export const teamActive = () => !!teamCollaborators.value?.length

const memberWith = (id: string) =>
  [professional.value, teamProfessional.value, ...(teamCollaborators.value ?? [])].find(
    member => member?._id === id,
  )

/** The names of those who look after a client; somebody who has left the team has none. */
export const getStringCollaborators = (ids: readonly string[] = []) =>
  ids
    .flatMap(id => memberWith(id) ?? [])
    .map(fullName)
    .join(', ')
