import { updateOrCreate } from '@/areas/library'
import type { NutritionPlan } from '@/both/contract/nutritionPlans'
import type { NutritionProgram, PlanTask } from '@/both/contract/nutritionPrograms'
import { copy } from '@/both/frozen'
import { randomId } from '@/both/ids'
import { addWeek, changeDay, copyWeek, deleteWeek } from '@/both/programWeeks'
import { isProgramTooLarge } from '@/both/sizes'
import { t } from '@/i18n'
import { useDraft, type OpenDraft } from '@/kit/drafts'
import { useForm } from '@/kit/forms'
import { showSuccess } from '@/kit/messages'
import type { ProgramDraft, ProgramValues } from './drafts'

const valuesOf = (program?: NutritionProgram): ProgramValues => ({
  name: program?.name ?? '',
  description: program?.description ?? '',
  weeks: program ? copy(program.program?.weeks ?? []) : addWeek<PlanTask>([]),
})
const toStore = ({ name, description, weeks }: ProgramValues) => ({
  name: name.trim(),
  description: description.trim(),
  program: { weeks },
})
const taskOf = ({ _id, name, updatedAt, valuesPlan }: NutritionPlan): PlanTask => ({
  id: randomId(),
  type: 'nutriPlan',
  title: name,
  nutriPlan: { _id, updatedAt, valuesPlan },
})

interface Opened {
  /** "new" for a program that is not stored yet. */
  programId: string
  program: () => NutritionProgram | undefined
  draft: OpenDraft<ProgramDraft>
  leave: () => unknown
}

/** The form of a nutrition program. Each change is kept as a draft on this device until it is saved. */
export const useProgramForm = ({ programId, program, draft: openDraft, leave }: Opened) => {
  const form = useForm(() => valuesOf(program()), {
    about: 'ownDrafts',
    validate: ({ name, description, weeks }) => ({
      name: !name.trim() && t('library.nutrition.programs.COMPLETENAME'),
      description: !description.trim() && t('library.nutrition.programs.COMPLETEDESCRIPTION'),
      weeks: isProgramTooLarge(weeks) && t('library.nutrition.programs.TOOBIG'),
    }),
    async change({ edited: values, start }) {
      const save = draft.sender()
      const content = toStore(values)
      const create = async () => {
        await save('addProgramNutriPrivate', content)
        return [t('profactivate.PERFECT'), t('library.nutrition.nutriprograms.CREATED')] as const
      }
      const update = async () => {
        await save('updateProgramNutri', content, programId, toStore(start))
        return [t('library.documents.UPDATEFINAL'), t('library.nutrition.nutriprograms.UPDATED')] as const
      }
      return programId === 'new' ? create() : updateOrCreate(update, create)
    },
    async saved([title, text]) {
      // `discard` asks for confirmation if the user has typed something during the save.
      if (await draft.discard()) await leave()
      showSuccess(title, text)
    },
  })

  const draft = useDraft(form, { place: () => programId })
  draft.begin(openDraft)

  const changeWeeks = (change: (weeks: ProgramValues['weeks']) => ProgramValues['weeks']) =>
    (form.values.weeks = change(form.values.weeks))
  return {
    form,
    isResumed: draft.isResumed,
    restart: draft.restart,
    async cancel() {
      if (await draft.discard()) await leave()
    },
    addWeek: () => changeWeeks(addWeek),
    copyWeek: (index: number) =>
      changeWeeks(weeks => copyWeek(weeks, index, task => ({ ...task, id: randomId() }))),
    deleteWeek: (index: number) => changeWeeks(weeks => deleteWeek(weeks, index)),
    addPlan: (day: number, plan: NutritionPlan) =>
      changeWeeks(weeks => changeDay(weeks, day, tasks => [...tasks, taskOf(plan)])),
    removeTask: (day: number, { id }: PlanTask) =>
      changeWeeks(weeks => changeDay(weeks, day, tasks => tasks.filter(task => task.id !== id))),
  }
}
