import type { Language } from '@/both/contract/core'
import { firstGoals } from '@/both/defaultWords'
import { languageOf } from '@/both/people'
import { db, transaction } from '../../store/store'

/** What clients are asked until the owner settles it. */
export const firstQuestions = (language: Language) => ({
  ...firstGoals(language),
  askWeight: true,
  askHeight: true,
  askObjective: true,
  askMetricsDefault: true,
})

/** Accounts from before there were questions would ask nothing. */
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
