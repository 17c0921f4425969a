import type { localText } from '@/both/contract/library'
import type { Shape } from '@/both/contract/define'
import { letter, writeToMember } from '../../mails/letter'
import { db } from '../../store/store'
import { inEachLanguage } from '../../texts'
import type { Item } from './items'
import { nameIn } from './names'

/** Sends the author of an item a mail, which says that a colleague has discarded or deleted the item. */
export function mailAuthor(
  { owner = '', name: names, replaces }: Item,
  by: string,
  how: 'discarded' | 'deleted',
) {
  const name = inEachLanguage(language => nameIn({ name: names as Shape<typeof localText> }, language))
  const letters = letter(`library.${how}`, { name, by, isApproved: !!replaces }, '/biblioteca/validar')
  writeToMember(db.Professionals.findOne(owner), letters)
}
