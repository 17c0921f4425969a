import { expect, it } from 'vitest'
import { sessionKey } from '@/core/session'
import { useKeptAnswers } from './answering'

const asked = (...questions: string[]) => questions.map(question => ({ question }))
const answersTo = (questions: ReturnType<typeof asked>, form: string) =>
  useKeptAnswers(
    () => questions,
    () => [form],
  ).answers

it.each([
  ['the same questions', asked('Meals?', 'Sleep?'), ['3', '8']],
  ['fewer questions', asked('Sleep?'), ['8']],
  ['a new first question', asked('Smoke?', 'Meals?', 'Sleep?'), ['', '3', '8']],
])('keeps each answer below its question if the trainer sends %s', (_what, questions, answers) => {
  answersTo(asked('Meals?', 'Sleep?'), 'habits').value = ['3', '8']
  expect(answersTo(questions, 'habits').value).toEqual(answers)
})

it('keeps the answers of questions with the same text apart', () => {
  const answers = answersTo(asked('Why?', 'Why?'), 'reasons')
  answers.value = ['', 'b']
  expect(answers.value).toEqual(['', 'b'])
  expect(answersTo(asked('What?', 'Why?', 'Why?'), 'reasons').value).toEqual(['', '', 'b'])
})

it('shares the answers with a window that still runs an older version, which keeps them without questions', () => {
  const inOlderWindow = sessionKey<string[]>('form-answers-goals', { keep: 'account' })
  inOlderWindow.set(['5 km', ''])
  const answers = answersTo(asked('Run?', 'Swim?'), 'goals')
  expect(answers.value).toEqual(['5 km', ''])
  answers.value = ['5 km', '1 km']
  expect(inOlderWindow.value).toEqual(['5 km', '1 km'])
})
