import { ref } from 'vue'
import { updateOrCreate } from '@/areas/library'
import type { NutritionPlan } from '@/both/contract/nutritionPlans'
import type { NutritionProgram, PlanTask } from '@/both/contract/nutritionPrograms'
import { mergeEdit } from '@/both/edits'
import { copy } from '@/both/frozen'
import { randomId } from '@/both/ids'
import { addWeek, changeDay, copyWeek, deleteWeek } from '@/both/programWeeks'
import { areTooMuch } from '@/both/sizes'
import { t } from '@/i18n'
import type { Writing } from '@/kit/drafts'
import { useAutosave, useForm } from '@/kit/forms'
import { showSuccess } from '@/kit/messages'
import type { ProgramDraft, ProgramValues } from './drafts'

const valuesOf = (program?: NutritionProgram): ProgramValues => ({
  name: program?.name ?? '',
  description: program?.description ?? '',
  weeks: program ? copy(program.program?.weeks ?? []) : addWeek<PlanTask>([]),
})
const toStore = ({ name, description, weeks }: ProgramValues) => ({
  ...{ name: name.trim(), description: description.trim() },
  program: { weeks },
})
const taskOf = ({ _id, name, updatedAt, valuesPlan }: NutritionPlan): PlanTask => ({
  ...{ id: randomId(), type: 'nutriPlan', title: name },
  nutriPlan: { _id, updatedAt, valuesPlan },
})

interface Opened {
  /** "new" for one that is not stored yet. */
  programId: string
  program: () => NutritionProgram | undefined
  draft: Writing<ProgramDraft>
  leave: () => unknown
}

/** What the editor holds of a nutrition program. Each change is kept on this device until it is saved. */
export const useProgramForm = ({ programId, program, draft, leave }: Opened) => {
  let start = valuesOf(program())
  const form = useForm(() => (start = valuesOf(program())), {
    validate: ({ name, description, weeks }) => ({
      name: !name.trim() && t('library.nutrition.programs.COMPLETENAME'),
      description: !description.trim() && t('library.nutrition.programs.COMPLETEDESCRIPTION'),
      weeks: areTooMuch(weeks) && t('library.nutrition.programs.TOOBIG'),
    }),
    async change({ edited: values, start: begun }) {
      keep()
      const content = toStore(values)
      const create = async () => {
        await draft.call('addProgramNutriPrivate', content)
        return [t('profactivate.PERFECT'), t('library.nutrition.nutriprograms.CREATED')] as const
      }
      const update = async () => {
        await draft.call('updateProgramNutri', content, programId, toStore(begun))
        return [t('library.documents.UPDATEFINAL'), t('library.nutrition.nutriprograms.UPDATED')] as const
      }
      return programId === 'new' ? create() : updateOrCreate(update, create)
    },
    async saved([title, text]) {
      draft.end()
      await leave()
      showSuccess(title, text)
    },
  })

  const { left } = draft
  const isResumed = ref(!!left)
  if (left)
    form.values = copy(
      program() ? mergeEdit(form.values, left.start, left.values, ({ mine }) => mine) : left.values,
    )
  const keep = () =>
    draft.keep(form.dirty ? { place: programId, start, values: copy(form.values) } : undefined)
  useAutosave(() => form.values, keep)

  const edit = (change: (weeks: ProgramValues['weeks']) => ProgramValues['weeks']) =>
    (form.values.weeks = change(form.values.weeks))
  return {
    form,
    isResumed,
    async restart() {
      if (!(await form.mayClose())) return
      form.fill()
      isResumed.value = false
    },
    addWeek: () => edit(addWeek),
    copyWeek: (index: number) => edit(weeks => copyWeek(weeks, index, task => ({ ...task, id: randomId() }))),
    deleteWeek: (index: number) => edit(weeks => deleteWeek(weeks, index)),
    addPlan: (day: number, plan: NutritionPlan) =>
      edit(weeks => changeDay(weeks, day, tasks => [...tasks, taskOf(plan)])),
    removeTask: (day: number, { id }: PlanTask) =>
      edit(weeks => changeDay(weeks, day, tasks => tasks.filter(task => task.id !== id))),
  }
}
