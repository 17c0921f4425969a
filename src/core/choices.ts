import { Tags } from '@/collections'
import { fullName } from '@/both/people'
import { professional, teamCollaborators } from './whoAmI'

/** The others of the team, then I: whom clients can be given to. */
export const teamOptions = () => {
  const own = professional.value
  const others = (teamCollaborators.value ?? []).filter(({ _id }) => _id !== own?._id)
  return [...others, ...(own ? [own] : [])].map(member => ({ value: member._id, label: fullName(member) }))
}

/** The team's tags by name, and those that a client carries without them. */
export const tagOptions = (carried: readonly string[] = []) => {
  const names = new Set([...Tags.find().map(({ name }) => name), ...carried])
  return [...names].sort().map(name => ({ value: name, label: name }))
}
