import { computed, toRaw } from 'vue'
import { mayApprove, rejectItem, useReadVersion } from '@/areas/library'
import type { Program } from '@/both/contract/programs'
import { copy, freeze } from '@/both/frozen'
import { call } from '@/core/connection'
import { needsApproval } from '@/core/whoAmI'
import { t } from '@/i18n'
import { useAction } from '@/kit/actions'
import { useDraft, type Writing } from '@/kit/drafts'
import { useForm } from '@/kit/forms'
import { toast } from '@/kit/messages'
import { removeProgram } from '../removeProgram'
import type { ProgramDraft } from './drafts'
import { useFollowers } from './followers'
import { askFor, storeProgram, type Success } from './saving'
import { useWeeks } from './useWeeks'
import { faultsOf, toStore, valuesOf } from './values'

interface Opened {
  /** "new" for one that is not stored yet. */
  programId: string
  program: () => Program | undefined
  draft: Writing<ProgramDraft>
  /** It stands among what has to be approved. */
  waits: () => boolean
  validates: boolean
  leave: () => unknown
}

/** What the editor holds of a program. Every change is kept on this device until it is saved. */
export const useProgramEditor = ({ programId, program, draft: left, waits, validates, leave }: Opened) => {
  const followers = useFollowers(() =>
    programId === 'new' || waits() || needsApproval.value ? undefined : programId,
  )
  const finish = async ([title, text, kind = 'success']: Success) => {
    draft.end()
    await leave()
    toast(text, { title, kind })
  }

  let withFollowers = false
  let approves = false
  let isChanged = false
  const form = useForm(() => valuesOf(program()), {
    validate: faultsOf,
    async change({ edited, start, changes }): Promise<Success> {
      const isLeftToOthers = isChanged && !Object.keys(changes).length
      if (isLeftToOthers) return [t('kit.form.THEIRSSTAYS'), t('kit.form.MINEISGONE'), 'info']
      const storing = { programId, waits: waits(), withFollowers, save: draft.sender() }
      return storeProgram(copy(toStore(edited)), copy(toStore(start)), storing)
    },
    saved: success => approves || finish(success),
  })
  const draft = useDraft(form, {
    place: () => programId,
    showsNewest: () => validates,
    filled() {
      // What is frozen costs nothing while somebody types.
      form.values.weeks = freeze(toRaw(form.values.weeks))
      version.shown()
    },
  })
  const version = useReadVersion(() => (validates ? programId : undefined), draft.refill)
  draft.begin(left)

  const submit = () => {
    isChanged = form.dirty
    return form.submit()
  }
  const saving = useAction(async () => {
    const isAsked = form.isValid && followers.value !== undefined
    const answer = isAsked ? await askFor(followers.value!, programId, form.values.weeks.length) : 'other'
    withFollowers = answer === 'confirmed'
    if (answer !== 'dismissed') await submit()
  })
  /** The owner's changes are stored first. */
  const approving = useAction(async () => {
    if (form.isValid && !(await mayApprove(t('library.nutrition.valcontent.VALPROGRAM'), programId))) return
    approves = true
    const isSaved = await submit()
    approves = false
    if (!isSaved) return
    await version.approve(read => call('validateProgram', programId, read))
    await finish([t('library.nutrition.valcontent.VALIDATEWORD'), t('library.nutrition.programs.VALIDATEOK')])
  })

  return {
    form,
    ...useWeeks(form),
    ...{ isResumed: draft.isResumed, restart: draft.restart },
    save: saving.run,
    approve: approving.run,
    busy: computed(() => saving.busy.value || approving.busy.value),
    async cancel() {
      if (await draft.giveUp()) await leave()
    },
    async remove() {
      if (!(await (waits() || validates ? rejectItem(programId) : removeProgram(programId)))) return
      draft.end()
      await leave()
    },
  }
}
