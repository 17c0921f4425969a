import { fullName } from '@/both/people'
import { memberWith } from '@/areas/agenda'
import type { Choice } from '@/areas/programs'
import { t } from '@/i18n'

const list = (names: readonly string[]) => names.join(', ')

/** Says which clients were chosen; nothing for nobody. */
export const clientsText = ({ by, allBut, people, tags }: Choice) => {
  const names = list(people.map(({ name }) => name))
  if (by === 'tags') return tags.length ? t('createEventFlow.WITHTAGS', { names: list(tags) }) : ''
  if (!allBut) return names
  return names ? t('createEventFlow.ALLBUT', { names }) : t('usersSelectorComponent.EVERYBODY')
}

export const membersText = (ids: readonly string[]) =>
  list(
    ids.flatMap(id => {
      const member = memberWith(id)
      return member ? fullName(member) : []
    }),
  )
