import type { Language } from '@/both/contract/core'
import { languageOf } from '@/both/people'
import { db, transaction } from '../../store/store'
import { textIn } from '../../texts'

/** What clients are asked until the owner settles it. */
export const firstQuestions = (language: Language) => ({
  objective1: textIn(language, 'profileprof.edit.OBJ1'),
  desc1: textIn(language, 'profileprof.edit.OBJ4'),
  objective2: textIn(language, 'profileprof.edit.OBJ2'),
  desc2: textIn(language, 'profileprof.edit.OBJ5'),
  objective3: textIn(language, 'profileprof.edit.OBJ3'),
  desc3: textIn(language, 'profileprof.edit.OBJ6'),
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
