import { DAY_LETTERS } from '@/both/repeatedDays'
import { currentLanguage, t } from '@/i18n'

/**
 * Translates a stored repetition to the user's language: "L,X hasta 05/11/2024" becomes "Lunes,Miércoles hasta
 * 05/11/2024".
 */
export const translateRepeatDays = (daysRepeat: string) => {
  const words = daysRepeat.split(' ')
  const names = t('clients.clientside.nutrition.SCHEDULEDDAYS').split(',')
  const days = words[0]!.split(',').map(letter => names[DAY_LETTERS.indexOf(letter)] ?? '')
  return `${days.join(',')} ${t('clients.clientside.planification.TO')} ${words.at(-1)}`
}

/** Formats "Lunes,Miércoles" for use in a text: "Lunes, miércoles". English days keep their capital letters. */
export const formatDaysInText = (days: string) =>
  days.replace(
    /,(.)/g,
    (_, first: string) => `, ${currentLanguage.value === 'en' ? first : first.toLowerCase()}`,
  )
