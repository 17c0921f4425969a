import type { Client } from './contract/clients'
import type { Professional } from './contract/core'

interface Named {
  name?: string
  surname?: string
}

export const nameOf = ({ name, surname }: Named = {}) => [name, surname].filter(Boolean).join(' ')

export const fullName = ({
  personalData,
}: Pick<Client, 'personalData'> | Pick<Professional, 'personalData'>) => nameOf(personalData)

/** What clients and members know the team by. */
export const businessName = (owner: Professional) => owner.personalData?.business || fullName(owner)

export const languageOf = (professional?: Professional) =>
  professional?.preferences?.settings?.language ?? 'es'
