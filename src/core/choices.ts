/** The options of select fields that several areas share. */
import { Tags } from '@/collections'
import { fullName } from '@/both/people'
import { findNeededPermissions, type Permission } from '@/both/permissions'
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

/** The options of a tag filter: items must have one of the chosen tags, or all of them. */
export const tagLogics = () => [
  { value: 'or' as const, label: t('library.activity.exercises.SOMETAGS') },
  { value: 'and' as const, label: t('library.activity.exercises.ALLTAGS') },
]

/** The team members who can be assigned to clients. The signed-in user comes last. */
export const teamOptions = () => {
  const own = professional.value
  const others = (teamCollaborators.value ?? []).filter(({ _id }) => _id !== own?._id)
  return [...others, ...(own ? [own] : [])].map(member => ({ value: member._id, label: fullName(member) }))
}

/**
 * The names of the team's tags. `clientTags` are tags that a client already has. They are also offered if the team does
 * not have them any more.
 */
export const tagOptions = (clientTags: readonly string[] = []) => {
  const names = new Set([...Tags.find().map(({ name }) => name), ...clientTags])
  return [...names].sort((one, other) => one.localeCompare(other)).map(name => ({ value: name, label: name }))
}

/** The team's tags, sorted by name. */
export const sortedTags = () => [...Tags.find()].sort((one, other) => one.name.localeCompare(other.name))

/** Like `tagOptions`, for documents that store the ids of their tags instead of the names. */
export const tagsById = () => sortedTags().map(({ _id, name }) => ({ value: _id, label: name }))

/** Tells the user which permission is missing, with the name that it has in the owner's settings. */
export const missingPermissionText = (name: Permission) =>
  t('generalwords.TAKESPERMISSION', { permission: t(`settings.colab.${name}.LABEL`) })

/** Returns the error text if a tag contains a quotation mark. Some older tags do. */
export const tagFault = (tags: readonly string[]) =>
  tags.some(tag => /["']/.test(tag)) && t('modals.editclientprofile.INVALIDTAG')

/**
 * Like `tagOptions`, for fields that add tags to a client. Tags that the client cannot get are disabled, and their hint
 * gives the reason: the user lacks a permission, or the tag contains a quotation mark.
 */
export const assignableTagOptions = (clientTags: readonly string[] = []) => {
  const tagNamed = (name: string) => Tags.findOne({ name })
  return tagOptions(clientTags).map(option => {
    if (clientTags.includes(option.value)) return option
    const needed = findNeededPermissions({ tags: [option.value] }, { tagNamed })
    const missing = needed.find(name => !permissions.value[name])
    const hint = missing ? missingPermissionText(missing) : tagFault([option.value])
    return hint ? { ...option, disabled: true, hint } : option
  })
}
