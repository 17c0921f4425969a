import { nameOf } from '@/both/people'
import { partsOf, type News } from '@/both/seen'
import { documentsAtHand } from '@/collections/cache'
import { onNews } from '@/core/connection/calls'
import { formatShortDay } from '@/core/helpers/dateTime'
import { t } from '@/i18n'
import { LeftOpen } from './leftOpen'
import { confirm, questions, type Confirmation } from './questions'

const textOf = ({ fact, facts: { plan, paidUntil } }: News) =>
  t(`kit.news.${fact.toUpperCase() as Uppercase<typeof fact>}`, {
    plan,
    until: paidUntil && formatShortDay(paidUntil),
  })

const nameIn = ({ collection, _id, part }: News) => {
  const document = documentsAtHand.get(collection)?.get(_id)
  if (part) return partsOf(collection, document).find(each => each._id === part)?.name
  const { title, name, personalData } = (document ?? {}) as Record<string, unknown>
  return [title, name, personalData && nameOf(personalData)].find(text => typeof text === 'string')
}

type Words = Pick<Confirmation, 'about' | 'confirmLabel' | 'title' | 'text'>
let wordsOfDeed: (() => Words) | undefined

/** Says what a deed is called that nobody had to be asked about, or how its question reads by now. */
export const asDeed = async <Result>(words: () => Words, deed: () => Promise<Result>) => {
  const before = wordsOfDeed
  wordsOfDeed = words
  try {
    return await deed()
  } finally {
    wordsOfDeed = before
  }
}

/** Those of the question that was agreed to. What it told besides may be true no more. */
const wordsAgreedTo = (): Words => {
  const { title, textWithNews, confirmLabel } = questions.findLast(({ action }) => action) ?? {}
  return { title, text: textWithNews, confirmLabel: confirmLabel ?? t('kit.news.GOON') }
}

/** Whatever takes something away that has changed since it was on show asks once more, with the news. */
export const askAboutNews = () =>
  onNews(async news => {
    const words = wordsOfDeed?.() ?? wordsAgreedTo()
    const name = nameIn(news)
    // Of several things that are deleted at once, it is about one.
    const isNamed = !name || `${words.title} ${words.about}`.includes(name)
    const text = [!isNamed && `«${name}»`, textOf(news), words.text].filter(Boolean).join('\n')
    if ((await confirm({ ...words, text })) !== 'confirmed') throw new LeftOpen()
  })
