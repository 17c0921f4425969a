/**
 * The server may refuse to delete something that has changed since the user saw it, and reports the change as news.
 * `askAboutNews` then asks the user once more: the question contains the news and the words of the first question. If
 * the user agrees, the call is repeated.
 */
import { nameOf } from '@/both/people'
import { partsOf, type News } from '@/both/seen'
import { liveDocuments } from '@/collections/cache'
import { onNews } from '@/core/connection/calls'
import { formatDayInText } from '@/core/helpers/dateTime'
import { translateStoredWord } from '@/core/helpers/lang'
import { t } from '@/i18n'
import { Canceled } from './canceled'
import { confirm, questions, type Confirmation } from './questions'

const textOf = ({ fact, facts: { plan, paidUntil } }: News) =>
  t(`kit.news.${fact.toUpperCase() as Uppercase<typeof fact>}`, {
    plan,
    until: paidUntil && formatDayInText(paidUntil),
  })

const nameIn = ({ collection, _id, part }: News) => {
  const document = liveDocuments.get(collection)?.get(_id)
  if (part) return partsOf(collection, document).find(each => each._id === part)?.name
  const { title, name, personalData } = (document ?? {}) as Record<string, unknown>
  const shownName = [title, name, personalData && nameOf(personalData)].find(text => typeof text === 'string')
  // Tasks without a title of their own have a default title, which is stored in Spanish.
  return collection === 'CalEvents' ? translateStoredWord(shownName) : shownName
}

type Words = Pick<Confirmation, 'about' | 'confirmLabel' | 'title' | 'text'>
let getQuestionWords: (() => Words) | undefined

/**
 * Runs an action. If the server refuses a call of the action because something has changed, asks the user the question
 * that `words` returns, instead of the question that the user has already confirmed.
 */
export const withQuestionWords = async <Result>(words: () => Words, action: () => Promise<Result>) => {
  const before = getQuestionWords
  getQuestionWords = words
  try {
    return await action()
  } finally {
    getQuestionWords = before
  }
}

/**
 * Returns the words of the question that the user has confirmed. The text of that question may no longer be true, so
 * `textWithNews` replaces it.
 */
const confirmedWords = (): Words => {
  const { title, textWithNews, confirmLabel } = questions.findLast(({ action }) => action) ?? {}
  return { title, text: textWithNews, confirmLabel: confirmLabel ?? t('kit.news.GOON') }
}

/**
 * If the server refuses a call because something has changed, tells the user what has changed, and asks whether to
 * continue. Called once, when the application starts.
 */
export const askAboutNews = () =>
  onNews(async news => {
    const words = getQuestionWords?.() ?? confirmedWords()
    const name = nameIn(news)
    // If the user deletes several things at once, only one of them may have changed, and the question must name this
    // one.
    const isNamed = !name || `${words.title} ${words.about}`.includes(name)
    const text = [!isNamed && t('kit.form.NAMED', { name }), textOf(news), words.text]
      .filter(Boolean)
      .join('\n')
    if ((await confirm({ ...words, text })) !== 'confirmed') throw new Canceled()
  })
