import type { Professional } from '@/both/contract/core'
import { translateStoredWord } from '@/core/helpers/lang'
import { t, type KeyAfter } from '@/i18n'
import type { StepName } from './answers'

type Questions = NonNullable<Professional['preferences']>['signUpQuestions']

/** The goals that the trainer offers. `value` is the text that is stored. */
export const goalsOf = (questions: Questions = {}) => {
  const { objective1, objective2, objective3, desc1, desc2, desc3 } = questions
  const goals = [
    [objective1, desc1],
    [objective2, desc2],
    [objective3, desc3],
  ]
  return goals.flatMap(([label, hint = '']) =>
    label
      ? [{ value: `${label} ${hint}`, label: translateStoredWord(label), hint: translateStoredWord(hint) }]
      : [],
  )
}

const TITLES: [StepName, KeyAfter<'singupform'>][] = [
  ['account', 'ACCOUNT'],
  ['gender', 'GENDER'],
  ['objective', 'OBJECTIVE'],
  ['age', 'AGE'],
  ['weight', 'WEIGHT'],
  ['height', 'HEIGHT'],
  ['health1', 'PAR-Q1'],
  ['health2', 'PAR-Q2'],
  ['health3', 'PAR-Q3'],
]

/** The steps for the questions that this trainer asks. */
export const stepsOf = (questions: Questions = {}) => {
  const isLeftOut: Partial<Record<StepName, boolean>> = {
    objective: !questions.askObjective || !goalsOf(questions).length,
    weight: !questions.askWeight,
    height: !questions.askHeight,
  }
  const asked = TITLES.filter(([name]) => !isLeftOut[name])
  return asked.map(([name, title]) => ({ name, title: t(`singupform.${title}`) }))
}
