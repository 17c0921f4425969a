import type { Client } from './contract/clients'
import type { Professional } from './contract/core'

interface Named {
  name?: string
  surname?: string
}

/** Words inside Spanish and Portuguese names that are written in lower case. */
const PARTICLES = new Set(['de', 'del', 'la', 'las', 'los', 'y', 'i', 'da', 'do', 'dos'])

/** Corrects names in capital letters: "ANA RUIZ" becomes "Ana Ruiz". */
export const fixCapitals = (name = '') =>
  name === name.toUpperCase()
    ? name
        .toLowerCase()
        .replace(/(\p{L})(\p{L}*)/gu, (word, initial, rest, at) =>
          at && PARTICLES.has(word) ? word : initial.toUpperCase() + rest,
        )
    : name

/**
 * Corrects a name or a surname in capital letters. Does not change texts of one or two letters, because these are
 * initials.
 */
const fixCapitalsOfPart = (part: string) => (part.trim().length > 2 ? fixCapitals(part) : part)

/** Returns the name and surname of a person. Corrects names in capital letters. */
export const nameOf = ({ name = '', surname = '' }: Named = {}) => {
  const whole = `${name} ${surname}`.trim()
  const fixed = fixCapitals(whole)
  return fixed === whole ? (fixCapitalsOfPart(name) + fixCapitalsOfPart(` ${surname}`)).trim() : fixed
}

export const fullName = ({
  personalData,
}: Pick<Client, 'personalData'> | Pick<Professional, 'personalData'>) => nameOf(personalData)

/** Returns the name of the business. If the business has no name, returns the name of its owner. */
export const businessName = (owner: Professional) => owner.personalData?.business || fullName(owner)

export const languageOf = (professional?: Professional) =>
  professional?.preferences?.settings?.language ?? 'es'
