import { fullName } from '@/both/people'
import { callQuietly } from '@/core/connection'
import { plainText } from '@/both/plainText'
import { team } from '../calendars'

/** Returns a search for the user's clients by name. `excludedIds` returns the ids to leave out. */
export const clientSearch = (excludedIds: () => readonly string[] | undefined) => async (text: string) =>
  (await callQuietly('getClientsInfo', text, [...(excludedIds() ?? [])])).map(client => ({
    value: client._id,
    label: fullName(client),
  }))

/** Returns a search for team members by name or email. `excludedIds` returns the ids to leave out. */
export const memberSearch = (excludedIds: () => readonly string[]) => async (text: string) =>
  team.value
    .filter(({ _id }) => !excludedIds().includes(_id))
    .filter(member =>
      plainText(`${fullName(member)} ${member.personalData?.email ?? ''}`).includes(plainText(text.trim())),
    )
    .map(member => ({ value: member._id, label: fullName(member) }))
