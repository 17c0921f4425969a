/**
 * Converts automations between the stored list and the values of the form, and checks that each chosen automation is
 * complete.
 */
import type { Automation, AutomationOf, AutomationType } from '@/both/contract/automations'
import { randomId } from '@/both/ids'
import { normalTagName } from '@/both/storedWords'
import { t, type TextKey } from '@/i18n'

/**
 * The kinds of automation that the dialogs offer. Vouchers for sessions are set in the dialog of the add-on instead.
 */
export type OptionType = Exclude<AutomationType, 'sessionsBonus'>

export interface AutomationValues {
  ticked: OptionType[]
  message: string
  tags: string[]
  overWriteTags: boolean
  collaborators: string[]
  forms: string[]
  program: string
  programStart: string
  nutrition: string[]
  chatLimit?: number
  planStart: string
  dayStart?: number
  days?: number
  services: string[]
}

export const emptyAutomations = (): AutomationValues => ({
  ticked: [],
  message: '',
  tags: [],
  overWriteTags: false,
  collaborators: [],
  forms: [],
  program: '',
  programStart: '',
  nutrition: [],
  planStart: '',
  services: [],
})

type Fields<T extends OptionType> = Omit<AutomationOf<T>, 'id' | 'type'>
/** Converts a stored number. Automations store numbers as text. */
const parseNumber = (stored: string | number = '') => (stored === '' ? undefined : Number(stored))

interface Converter<T extends OptionType> {
  /** Converts the stored automation to form values. `write` does the opposite. */
  read: (stored: AutomationOf<T>) => Partial<AutomationValues>
  write: (values: AutomationValues) => Fields<T>
}

const CONVERTERS: { [T in OptionType]: Converter<T> } = {
  iniChat: { read: ({ message }) => ({ message }), write: ({ message }) => ({ message }) },
  clientTags: {
    read: ({ tags, overWriteTags = false }) => ({ tags, overWriteTags }),
    write: ({ tags, overWriteTags }) => ({
      tags: tags.map(normalTagName),
      overWriteTags,
    }),
  },
  collaborator: {
    read: ({ collaboratorId }) => ({ collaborators: collaboratorId }),
    write: ({ collaborators }) => ({ collaboratorId: collaborators }),
  },
  autoForm: { read: ({ formId }) => ({ forms: formId }), write: ({ forms }) => ({ formId: forms }) },
  workoutProgram: {
    read: ({ programId, startDate }) => ({ program: programId, programStart: startDate }),
    write: ({ program, programStart }) => ({ programId: program, startDate: programStart }),
  },
  groupNutrition: {
    read: ({ groupId }) => ({ nutrition: groupId }),
    write: ({ nutrition }) => ({ groupId: nutrition }),
  },
  limitChat: {
    read: ({ numLimitChat }) => ({ chatLimit: parseNumber(numLimitChat) }),
    write: ({ chatLimit }) => ({ numLimitChat: String(chatLimit) }),
  },
  initiatePlan: {
    read: ({ startDate, dayStart }) => ({ planStart: startDate, dayStart: parseNumber(dayStart) }),
    write: ({ planStart, dayStart }) => ({
      startDate: planStart,
      ...(planStart === 'dayMonth' && { dayStart: String(dayStart) }),
    }),
  },
  archiveClient: {
    read: ({ days }) => ({ days: parseNumber(days) }),
    write: ({ days }) => ({ days: String(days) }),
  },
  clientServices: { read: ({ services }) => ({ services }), write: ({ services }) => ({ services }) },
}

const isDayOfMonth = (day = 0) => Number.isInteger(day) && day >= 1 && day <= 31

type ErrorTexts = Partial<Record<keyof AutomationValues, string | false>>
type ErrorKeys = Partial<Record<keyof AutomationValues, TextKey | false>>

/** For each kind of automation: the required fields that are empty or invalid, with the key of the error text. */
const VALIDATORS: Partial<Record<OptionType, (values: AutomationValues) => ErrorKeys>> = {
  iniChat: ({ message }) => ({ message: !message.trim() && 'modals.editautomations.NOMESSAGE' }),
  clientTags: ({ tags }) => ({ tags: !tags.length && 'modals.editautomationsaddons.NOTAGS' }),
  collaborator: ({ collaborators }) => ({
    collaborators: !collaborators.length && 'modals.editautomationsaddons.NOTRAINERS',
  }),
  autoForm: ({ forms }) => ({ forms: !forms.length && 'modals.editautomationsaddons.NOFORMS' }),
  workoutProgram: ({ program, programStart }) => ({
    program: !program && 'modals.editautomationsaddons.SELECTVALID',
    programStart: !programStart && 'modals.editautomationsaddons.SELECTVALIDAY',
  }),
  groupNutrition: ({ nutrition }) => ({
    nutrition: !nutrition.length && 'modals.editautomationsaddons.NOTVALID',
  }),
  limitChat: ({ chatLimit }) => ({
    chatLimit: chatLimit === undefined && 'modals.editautomationsaddons.NOTLIMIT',
  }),
  initiatePlan: ({ planStart, dayStart }) => ({
    planStart: !planStart && 'modals.editautomationsaddons.SELECTVALIDAY',
    dayStart: planStart === 'dayMonth' && !isDayOfMonth(dayStart) && 'modals.editautomations.NODAY',
  }),
  archiveClient: ({ days }) => ({ days: days === undefined && 'modals.editautomationsaddons.NOTARCHIVE' }),
}

const problemsOf = (type: OptionType, values: AutomationValues) =>
  Object.entries(VALIDATORS[type]?.(values) ?? {}).flatMap(([field, key]) => (key ? [[field, t(key)]] : []))

/** Returns the error texts of the ticked automations, by field. */
export const findProblems = (values: AutomationValues): ErrorTexts =>
  Object.fromEntries(values.ticked.flatMap(type => problemsOf(type, values)))

/** Converts stored automations to form values. Kinds that are not in `offered` are left out. */
export const readAutomations = (
  list: readonly Automation[],
  offered: readonly OptionType[],
): AutomationValues => {
  const shown = list.filter(({ type }) => offered.includes(type as OptionType))
  const read = (stored: Automation) =>
    (CONVERTERS[stored.type as OptionType].read as (stored: Automation) => object)(stored)
  const ticked = shown.map(({ type }) => type as OptionType)
  return Object.assign(emptyAutomations(), ...shown.map(read), { ticked })
}

/** Converts form values to the list to store, in the order of `offered`. Incomplete automations are left out. */
export const writeAutomations = (values: AutomationValues, offered: readonly OptionType[]) =>
  offered
    .filter(type => values.ticked.includes(type) && !problemsOf(type, values).length)
    .filter(type => type !== 'clientServices' || values.services.length)
    .map(type => ({ id: randomId(), type, ...CONVERTERS[type].write(values) }) as Automation)
