import type { Language } from '@/both/contract/core'
import { firstGoals } from '@/both/defaultWords'
import { languageOf } from '@/both/people'
import { db, transaction } from '../../store/store'

/** The questions that new clients answer, until the owner changes them. */
export const firstQuestions = (language: Language) => ({
  ...firstGoals(language),
  askWeight: true,
  askHeight: true,
  askObjective: true,
  askMetricsDefault: true,
})

/** Adds `firstQuestions` to the settings of owners who signed up before these questions existed. */
export const askMissingQuestions = () =>
  transaction(() => {
    const owners = { 'subscriptionData.teamProfessional': null, 'preferences.signUpQuestions': null }
    for (const owner of db.Professionals.find(owners)) {
      const signUpQuestions = firstQuestions(languageOf(owner))
      db.Professionals.change(
        owner._id,
        draft => (draft.preferences = { ...draft.preferences, signUpQuestions }),
      )
    }
  })
