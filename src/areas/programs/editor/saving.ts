import { updateOrCreate } from '@/areas/library'
import { peopleText } from '@/areas/sharing'
import type { ProgramContent } from '@/both/contract/programs'
import { call } from '@/core/connection'
import { startOfDay, today } from '@/core/helpers/days'
import { needsApproval, user } from '@/core/whoAmI'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'
import { MAX_NAMES } from './followers'

export type Success = [title: string, text: string, kind?: 'success' | 'info']

interface SaveOptions {
  /** "new" for a program that is not stored yet. */
  programId: string
  /** True if the program is in the approval queue. */
  waits: boolean
  /** Whether to update the calendars of the clients who follow the program. */
  withFollowers: boolean
  /** Calls the server. If the same draft is sent twice, the server detects this, and runs the call only once. */
  save: typeof call
}

const updated = (text: string): Success => [t('library.documents.UPDATEFINAL'), text]

const textFor = (key: 'ADAPTEDSTAYS' | 'NEXTSTAYS', people: readonly string[]) =>
  people.length
    ? [t(`library.nutrition.programs.${key}`, { names: peopleText(people.length, people, MAX_NAMES) })]
    : []

const othersText = (count: number) => (count ? [t('library.nutrition.programs.OTHERSSTAY', { count })] : [])

/**
 * Asks whether to also update the calendars of the clients who follow the program. The question also names clients whose
 * calendar will not change, or will have two programs at the same time. `followers` is the text from `useFollowers`, and
 * `weeks` the new length of the program.
 */
export const askToUpdateFollowers = async (followers: string, programId: string, weeks: number) => {
  const [others, adapted, overlapping] = await Promise.all([
    call('programStaysFor', programId),
    call('programAdaptedFor', programId),
    call('programOverlapsFor', programId, weeks),
  ])
  const exceptions = [
    ...othersText(others),
    ...textFor('ADAPTEDSTAYS', adapted),
    ...textFor('NEXTSTAYS', overlapping),
  ]
  return confirm({
    icon: 'info',
    harmless: true,
    title: t('library.nutrition.programs.UPDATE'),
    text: [t('library.nutrition.programs.UPDATETEXT'), followers, ...exceptions].join('\n\n'),
    otherLabel: t('profileprof.edit.UPDATENOT'),
    confirmLabel: t('library.nutrition.programs.UPDATEALL'),
  })
}

const create = async (program: ProgramContent, { save }: SaveOptions): Promise<Success> => {
  const answer = await save(needsApproval.value ? 'addProgramToValidate' : 'addProgramPrivate', program)
  const text = answer.waits
    ? 'library.nutrition.programs.VALIDATEPROGRAM'
    : 'library.nutrition.programs.CREATEOK'
  return [t('profactivate.PERFECT'), t(text)]
}

const update = async (
  program: ProgramContent,
  start: ProgramContent,
  { programId, waits, withFollowers, save }: SaveOptions,
): Promise<Success> => {
  if (waits) {
    await save('updateProgramToValidate', program, programId, start)
    return updated(t('library.nutrition.programs.VALIDATEPROGRAM'))
  }
  if (withFollowers) {
    const day = startOfDay(today())
    const offset = day.getTimezoneOffset()
    const by = user.value!._id
    const others = await save('removeProgramToClient', program, programId, by, day, offset, start)
    const done = t(`library.nutrition.programs.${others ? 'UPDATEOKWITHOWN' : 'UPDATEOKWITHCLIENTS'}`)
    return updated([done, ...othersText(others)].join(' '))
  }
  const method = needsApproval.value ? 'updateProgramReturnValidation' : 'updateProgram'
  const answer = await save(method, program, programId, start)
  const text = answer.waits
    ? 'library.nutrition.programs.VALIDATEPROGRAM'
    : 'library.nutrition.programs.UPDATEOK'
  return updated(t(text))
}

/** Saves the program. `start` is the program before the user's changes. */
export const saveProgram = (program: ProgramContent, start: ProgramContent, options: SaveOptions) =>
  options.programId === 'new'
    ? create(program, options)
    : updateOrCreate(
        () => update(program, start, options),
        () => create(program, options),
      )
