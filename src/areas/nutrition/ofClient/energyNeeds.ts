import type { Client } from '@/both/contract/clients'
import { storedNumber } from '@/both/storedNumber'
import { BODY_WEIGHT } from '@/both/storedWords'

/** In milliseconds. */
const YEAR = 31_557_600_000

interface Body {
  isFemale: boolean
  /** In centimeters. */
  height: number
  /** In kilograms. */
  weight: number
  age: number
}

const isFemaleOf = (gender = '') =>
  /^(female|woman)$/.test(gender) ? true : /^(male|man)$/.test(gender) ? false : undefined

/** Returns the data from which the energy needs are calculated. Undefined if a part of the data is unknown. */
export const bodyOf = ({ evolution, personalData }: Client, now = Date.now()): Body | undefined => {
  const isFemale = isFemaleOf(personalData.gender)
  const height = storedNumber(evolution?.height)
  const weight = storedNumber(evolution?.metrics?.find(({ id }) => id === BODY_WEIGHT)?.current)
  const birthTime = personalData.birthdate?.getTime()
  if (isFemale === undefined || !height || !weight || !birthTime) return undefined
  return { isFemale, height, weight, age: Math.trunc((now - birthTime) / YEAR) }
}

const atRest = ({ isFemale, height, weight, age }: Body) =>
  height * 6.25 + weight * 9.99 - age * 4.92 + (isFemale ? -161 : 5)
/** The energy that the body needs at rest, in kcal a day, by the formula of Mifflin and St Jeor. */
export const restingNeeds = (body: Body) => Math.round(atRest(body))

export const ACTIVITY_LEVELS = ['1', '2', '3', '4'] as const
export type ActivityLevel = (typeof ACTIVITY_LEVELS)[number]
const FEMALE_FACTORS = { 1: 1.1, 2: 1.275, 3: 1.35, 4: 1.525 }
const MALE_FACTORS = { 1: 1.2, 2: 1.375, 3: 1.55, 4: 1.725 }

/** The energy needed with the daily activity, in kcal a day. */
export const dailyNeeds = (body: Body, level: ActivityLevel) =>
  body.isFemale
    ? Math.ceil(restingNeeds(body) * FEMALE_FACTORS[level])
    : Math.round(atRest(body) * MALE_FACTORS[level])
