import { computed, toRaw } from 'vue'
import { rejectItem, useApproval, type Approval } from '@/areas/library'
import type { Program } from '@/both/contract/programs'
import { copy, freeze } from '@/both/frozen'
import { call } from '@/core/connection'
import { needsApproval } from '@/core/whoAmI'
import { t } from '@/i18n'
import { useAction } from '@/kit/actions'
import { useDraft, type OpenDraft } from '@/kit/drafts'
import { useForm } from '@/kit/forms'
import { toast } from '@/kit/messages'
import { removeProgram } from '../removeProgram'
import type { ProgramDraft } from './drafts'
import { useFollowers } from './followers'
import { askToUpdateFollowers, saveProgram, type Success } from './saving'
import { useWeeks } from './useWeeks'
import { validateProgram, toContent, valuesOf } from './values'

interface Opened {
  /** "new" for a program that is not stored yet. */
  programId: string
  program: () => Program | undefined
  draft: OpenDraft<ProgramDraft>
  /** Returns true if the program is in the approval queue. */
  waits: () => boolean
  isForApproval: boolean
  leave: () => unknown
}

/**
 * The logic of the program editor: the form, saving, approving and removing the program. Each change is kept as a draft
 * on this device until the program is saved.
 */
export const useProgramEditor = ({
  programId,
  program,
  draft: left,
  waits,
  isForApproval,
  leave,
}: Opened) => {
  const followers = useFollowers(() =>
    programId === 'new' || waits() || needsApproval.value ? undefined : programId,
  )
  const finish = async ([title, text, kind = 'success']: Success) => {
    // `discard` asks for confirmation if the user has changed something while the program was being saved.
    if (await draft.discard()) await leave()
    toast(text, { title, kind })
  }

  let withFollowers = false
  let isChanged = false
  const form = useForm(() => valuesOf(program()), {
    about: 'ownDrafts',
    validate: validateProgram,
    async change({ edited, start, changes }): Promise<Success> {
      const keepsOthersVersion = isChanged && !Object.keys(changes).length
      if (keepsOthersVersion) return [t('kit.form.THEIRSSTAYS'), t('kit.form.MINEISGONE'), 'info']
      const options = { programId, waits: waits(), withFollowers, save: draft.sender() }
      return saveProgram(copy(toContent(edited)), copy(toContent(start)), options)
    },
    saved: success => approval.isStoring() || finish(success),
  })
  const draft = useDraft(form, {
    place: () => programId,
    showsNewest: () => isForApproval && !needsApproval.value,
    filled() {
      // Vue does not make frozen objects reactive, so typing stays fast in long programs.
      form.values.weeks = freeze(toRaw(form.values.weeks))
      approval.shown()
    },
  })

  const submit = () => {
    isChanged = form.dirty
    return form.submit()
  }
  const saving = useAction(async () => {
    const hasFollowers = form.isValid && followers.value !== undefined
    const answer = hasFollowers
      ? await askToUpdateFollowers(followers.value!, programId, form.values.weeks.length)
      : 'other'
    withFollowers = answer === 'confirmed'
    if (answer !== 'dismissed') await submit()
  })
  const approval: Approval = useApproval({
    id: () => (isForApproval ? programId : undefined),
    question: () => t('library.nutrition.valcontent.VALPROGRAM'),
    form,
    save: submit,
    showNewest: draft.refill,
    approve: (_id, read) => call('validateProgram', _id, read),
    approved: () =>
      finish([t('library.nutrition.valcontent.VALIDATEWORD'), t('library.nutrition.programs.VALIDATEOK')]),
  })
  draft.begin(left)

  const confirmRemoval = () => {
    if (isForApproval) return approval.reject()
    return (waits() ? rejectItem : removeProgram)(programId)
  }
  return {
    form,
    ...useWeeks(form),
    isResumed: draft.isResumed,
    restart: draft.restart,
    save: saving.run,
    approve: approval.approve,
    busy: computed(() => saving.busy.value || approval.busy.value),
    async cancel() {
      if (await draft.discard()) await leave()
    },
    async remove() {
      if (!(await confirmRemoval())) return
      draft.end()
      await leave()
    },
  }
}
