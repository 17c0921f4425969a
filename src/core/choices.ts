import { Tags } from '@/collections'
import { fullName } from '@/both/people'
import { neededFor, type Permission } from '@/both/permissions'
import { t } from '@/i18n'
import { permissions, professional, teamCollaborators } from './whoAmI'

export const genderOptions = () => [
  { value: 'female' as const, label: t('clients.clientside.information.FEMALE') },
  { value: 'male' as const, label: t('clients.clientside.information.MALE') },
]

export const placeOptions = () => [
  { value: 'face2face' as const, label: t('dashboard.nexttasks.PRESENTIAL') },
  { value: 'online' as const, label: t('dashboard.nexttasks.ONLINE') },
]

/** Whether one of several tags is enough. */
export const tagLogics = () => [
  { value: 'or' as const, label: t('library.activity.exercises.SOMETAGS') },
  { value: 'and' as const, label: t('library.activity.exercises.ALLTAGS') },
]

/** The others of the team, then I: whom clients can be given to. */
export const teamOptions = () => {
  const own = professional.value
  const others = (teamCollaborators.value ?? []).filter(({ _id }) => _id !== own?._id)
  return [...others, ...(own ? [own] : [])].map(member => ({ value: member._id, label: fullName(member) }))
}

/** The team's tags by name, and those that a client carries without them. */
export const tagOptions = (carried: readonly string[] = []) => {
  const names = new Set([...Tags.find().map(({ name }) => name), ...carried])
  return [...names].sort((one, other) => one.localeCompare(other)).map(name => ({ value: name, label: name }))
}

/** The same for what names its tags by their ids. */
export const tagsById = () =>
  Tags.find({}, { sort: { name: 1 } }).map(({ _id, name }) => ({ value: _id, label: name }))

/** Says what is missing by the name that its owner knows it by. */
export const takesPermission = (name: Permission) =>
  t('generalwords.TAKESPERMISSION', { permission: t(`settings.colab.${name}.LABEL`) })

/** The same for giving them to clients: what takes a permission that I lack stays out of reach, and says so. */
export const tagsToGive = (carried: readonly string[] = []) => {
  const tagNamed = (name: string) => Tags.findOne({ name })
  return tagOptions(carried).map(option => {
    const needed = carried.includes(option.value) ? [] : neededFor({ tags: [option.value] }, { tagNamed })
    const missing = needed.find(name => !permissions.value[name])
    if (!missing) return option
    return { ...option, disabled: true, hint: takesPermission(missing) }
  })
}
