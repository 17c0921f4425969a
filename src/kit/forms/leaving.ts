import { gathering } from './gathering'

type Question = () => boolean | Promise<boolean>
const questions = gathering<Question>('questions')
/** Of the page, and of all that stands in no dialog. */
const ofPage = new Set<Question>()

/** Asks one after the other, and stops with the first no. Where nobody has to be asked, the answer is there at once. */
export const askAll = ([question, ...others]: readonly Question[]): ReturnType<Question> => {
  const answer = question?.() ?? true
  if (answer instanceof Promise) return answer.then(agreed => agreed && askAll(others))
  return answer && (!others.length || askAll(others))
}

/** Asked before the dialog closes, or the page is left, in which the form stands. */
export const askBeforeLeaving = (question: Question) => questions.tell(question, ofPage)
/** For a dialog: whether what is typed in it lets it close. */
export const useQuestionsInside = () => {
  const inside = questions.gather()
  return () => askAll([...inside])
}
export const mayLeaveForms = () => askAll([...ofPage])
