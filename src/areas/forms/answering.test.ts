import { expect, it } from 'vitest'
import { combineAnswers, findAnswers } from './answering'

const asked = (...questions: string[]) => questions.map(question => ({ question }))

it.each([
  ['the same questions', asked('Meals?', 'Sleep?'), ['3', '8']],
  ['fewer questions', asked('Sleep?'), ['8']],
  ['a new first question', asked('Smoke?', 'Meals?', 'Sleep?'), ['', '3', '8']],
])('keeps each answer below its question if the trainer sends %s', (_what, questions, answers) => {
  expect(findAnswers(questions, combineAnswers(asked('Meals?', 'Sleep?'), ['3', '8']))).toEqual(answers)
})

it('keeps the answers of questions with the same text apart, and finds answers of older versions', () => {
  const questions = asked('Why?', 'Why?')
  expect(findAnswers(questions, combineAnswers(questions, ['', 'b']))).toEqual(['', 'b'])
  expect(findAnswers(questions, ['a', 'b'])).toEqual(['a', 'b'])
})
