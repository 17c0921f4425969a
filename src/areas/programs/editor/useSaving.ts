import { computed } from 'vue'
import { mayApprove, rejectItem, updateOrCreate, useReadVersion } from '@/areas/library'
import { isSame } from '@/both/edits'
import type { ProgramContent } from '@/both/contract/programs'
import { copy } from '@/both/frozen'
import { ItemsToValidate, Programs } from '@/collections'
import { call } from '@/core/connection'
import { startOfDay, today } from '@/core/helpers/days'
import { needsApproval, user } from '@/core/whoAmI'
import { t } from '@/i18n'
import { useAction } from '@/kit/actions'
import { saveJoined } from '@/kit/forms'
import { confirm, toast } from '@/kit/messages'
import { peopleText } from '@/areas/sharing'
import { removeProgram } from '../removeProgram'
import { NAMED, useFollowers } from './followers'
import { contentOf, type ProgramEditor } from './useProgramEditor'

interface Opened {
  programId: string
  /** It stands among what has to be approved. */
  waits: boolean
  validates: boolean
  leave: () => unknown
}
type Success = [title: string, text: string, kind?: 'success' | 'info']

const updated = (text: string): Success => [t('library.documents.UPDATEFINAL'), text]

const askFor = async (followers: string, programId: string) => {
  const adapted = await call('programAdaptedFor', programId)
  const stays = adapted.length
    ? t('library.nutrition.programs.ADAPTEDSTAYS', { names: peopleText(adapted.length, adapted, NAMED) })
    : ''
  return confirm({
    icon: 'info',
    harmless: true,
    title: t('library.nutrition.programs.UPDATE'),
    text: `${t('library.nutrition.programs.UPDATETEXT')}\n\n${followers}\n\n${stays}`.trim(),
    otherLabel: t('profileprof.edit.UPDATENOT'),
    confirmLabel: t('library.nutrition.programs.UPDATEALL'),
  })
}

/** Saves, approves and deletes the program in the editor, and leaves it once the server has agreed. */
export const useSaving = (editor: ProgramEditor, { programId, waits, validates, leave }: Opened) => {
  const followers = useFollowers(() =>
    programId === 'new' || waits || needsApproval.value ? undefined : programId,
  )

  const create = async (program: ProgramContent): Promise<Success> => {
    const answer = await editor.call(
      needsApproval.value ? 'addProgramToValidate' : 'addProgramPrivate',
      program,
    )
    const text = answer.waits
      ? 'library.nutrition.programs.VALIDATEPROGRAM'
      : 'library.nutrition.programs.CREATEOK'
    return [t('profactivate.PERFECT'), t(text)]
  }

  const update = async (program: ProgramContent, withFollowers: boolean): Promise<Success> => {
    const start = copy(editor.start ?? program)
    if (waits) {
      await editor.call('updateProgramToValidate', program, programId, start)
      return updated(t('library.nutrition.programs.UPDATEOK'))
    }
    if (withFollowers) {
      const day = startOfDay(today())
      const offset = day.getTimezoneOffset()
      await editor.call('removeProgramToClient', program, programId, user.value!._id, day, offset, start)
      return updated(t('library.nutrition.programs.UPDATEOKWITHCLIENTS'))
    }
    const method = needsApproval.value ? 'updateProgramReturnValidation' : 'updateProgram'
    const answer = await editor.call(method, program, programId, start)
    const text = answer.waits
      ? 'library.nutrition.programs.VALIDATEPROGRAM'
      : 'library.nutrition.programs.UPDATEOK'
    return updated(t(text))
  }

  const storedNow = () => {
    const stored = waits ? ItemsToValidate.findOne(programId) : Programs.findOne(programId)
    return stored && copy(contentOf(stored as never))
  }
  const showStored = () => {
    const stored = storedNow()
    if (stored) editor.rebase(stored, stored)
  }
  const version = useReadVersion(
    () => (validates ? programId : undefined),
    () => {
      showStored()
      version.shown()
    },
  )
  // What was left unfinished may have begun with an older one.
  if (isSame(editor.start, storedNow())) version.shown()

  /** Whoever has left all to others has saved nothing. */
  let isAllTheirs = false
  const edit = {
    start: () => editor.start!,
    values: editor.content,
    stored: () => editor.start && storedNow(),
    goOn(stored: ProgramContent, joined: ProgramContent) {
      isAllTheirs = isSame(stored, joined)
      editor.rebase(stored, joined)
    },
  }
  const store = async (withFollowers: boolean): Promise<Success> => {
    if (programId === 'new') return create(copy(editor.content()))
    isAllTheirs = false
    return updateOrCreate(
      async () => {
        const success = await saveJoined(edit, () => update(copy(editor.content()), withFollowers))
        return isAllTheirs ? [t('kit.form.THEIRSSTAYS'), t('kit.form.MINEISGONE'), 'info'] : success
      },
      () => create(copy(editor.content())),
    )
  }

  const finish = ([title, text, kind = 'success']: Success) => {
    editor.end()
    leave()
    toast(text, { title, kind })
  }

  const saving = useAction(async () => {
    if (!editor.isValid()) return
    const answer = followers.value === undefined ? 'other' : await askFor(followers.value, programId)
    if (answer !== 'dismissed') finish(await store(answer === 'confirmed'))
  })

  const approving = useAction(async () => {
    if (!editor.isValid() || !(await mayApprove(t('library.nutrition.valcontent.VALPROGRAM')))) return
    await store(false)
    // Should the approval be refused, the next try goes on from what is stored by now.
    showStored()
    await version.approve(read => call('validateProgram', programId, read))
    finish([t('library.nutrition.valcontent.VALIDATEWORD'), t('library.nutrition.programs.VALIDATEOK')])
  })

  const remove = async () => {
    const isDone = await (waits || validates ? rejectItem(programId) : removeProgram(programId))
    if (!isDone) return
    editor.end()
    leave()
  }

  return {
    save: saving.run,
    approve: approving.run,
    remove,
    busy: computed(() => saving.busy.value || approving.busy.value),
  }
}
