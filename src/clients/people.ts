import type { Client, Professional } from '@/both/contract/core'
import { professional, teamCollaborators, teamProfessional } from '@/core/whoAmI'

type Named = Pick<Client, 'personalData'> | Pick<Professional, 'personalData'>

export const fullName = ({ personalData }: Named) =>
  [personalData?.name, personalData?.surname].filter(Boolean).join(' ')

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
