import type { Client } from './contract/clients'
import type { Professional } from './contract/core'

interface Named {
  name?: string
  surname?: string
}

/** Between two names. */
const PARTICLES = new Set(['de', 'del', 'la', 'las', 'los', 'y', 'i', 'da', 'do', 'dos'])

/** Forms store some names in capitals, which people would read as shouting. */
export const asSpoken = (name = '') =>
  name === name.toUpperCase()
    ? name
        .toLowerCase()
        .replace(/(\p{L})(\p{L}*)/gu, (word, initial, rest, at) =>
          at && PARTICLES.has(word) ? word : initial.toUpperCase() + rest,
        )
    : name

/** Forms save what was changed alone, so that one half may stand in capitals. Two letters are initials. */
const halfAsSpoken = (half: string) => (half.trim().length > 2 ? asSpoken(half) : half)

export const nameOf = ({ name = '', surname = '' }: Named = {}) => {
  const whole = `${name} ${surname}`.trim()
  const spoken = asSpoken(whole)
  return spoken === whole ? (halfAsSpoken(name) + halfAsSpoken(` ${surname}`)).trim() : spoken
}

export const fullName = ({
  personalData,
}: Pick<Client, 'personalData'> | Pick<Professional, 'personalData'>) => nameOf(personalData)

/** What clients and members know the team by. */
export const businessName = (owner: Professional) => owner.personalData?.business || fullName(owner)

export const languageOf = (professional?: Professional) =>
  professional?.preferences?.settings?.language ?? 'es'
