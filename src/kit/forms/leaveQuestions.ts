import { createRegistry } from './registry'

type Question = () => boolean | Promise<boolean>
const questions = createRegistry<Question>('questions')
/** The questions to ask before the user leaves the page, from all forms that are not in a dialog. */
const pageQuestions = new Set<Question>()

/** Asks one question after the other until an answer is no. Returns a promise only if a question returns a promise. */
export const askAll = ([question, ...others]: readonly Question[]): ReturnType<Question> => {
  const answer = question?.() ?? true
  if (answer instanceof Promise) return answer.then(agreed => agreed && askAll(others))
  return answer && (!others.length || askAll(others))
}

/** For forms: registers a question to ask before the dialog around the form closes, or the user leaves the page. */
export const askBeforeLeaving = (question: Question) => questions.register(question, pageQuestions)
/** For dialogs: returns a function that asks the forms inside whether the dialog may close. */
export const useLeaveQuestions = () => {
  const inside = questions.collect()
  return () => askAll([...inside])
}
/** Asks the forms of the page that are not in a dialog whether the user may leave the page. */
export const mayLeaveForms = () => askAll([...pageQuestions])
