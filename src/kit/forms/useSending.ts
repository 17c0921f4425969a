import { computed, shallowRef } from 'vue'
import { pageHeading } from '@/core/branding/pageHeading'
import { connection } from '@/core/connection'
import { user } from '@/core/whoAmI'
import { t } from '@/i18n'
import { useAction } from '../actions/useAction'
import { titleOfUppermost } from '../dialogs/stack'
import { reasonOf } from '../messages/refusal'
import { removeToast, showSuccess, toast } from '../messages/toasts'
import { holdPage } from './holdPage'

/** What people know a form by that has long been left when its answer comes. */
const formWith = (name: unknown) => {
  const title = titleOfUppermost() ?? pageHeading.value
  return title.endsWith(`: ${String(name)}`) ? title : [title, name].filter(Boolean).join(': ')
}

/**
 * Sends what a form holds, once at a time. While that waits for a line, the form can be left: it is free again at once,
 * and the late answer is no longer its own.
 */
export const useSending = <Result>(
  send: (isLeft: () => boolean) => Promise<Result>,
  failed: (error: unknown) => void,
) => {
  const begin = () => {
    let tell: typeof failed | undefined
    let settle: () => void
    const left = new Promise<undefined>(resolve => (settle = () => resolve(undefined)))
    let userId: string | undefined
    /** Whoever has signed in since must not read of it. */
    const isSomebodyElses = () => !!userId && !!user.value && user.value._id !== userId
    let running: Promise<{ result: Result } | undefined> | undefined
    let sent: { result: Result } | undefined
    const { busy, error, run } = useAction(
      async () => void (sent = { result: await send(() => !!tell) }),
      reason => void (isSomebodyElses() || (tell ?? failed)(reason)),
    )
    return {
      busy,
      error,
      run() {
        userId = user.value?._id
        running = run().then(isDone => (isDone && !isSomebodyElses() ? sent : undefined))
        return Promise.race([running, left])
      },
      leave(what: string) {
        tell = reason => {
          toast(reasonOf(reason), { title: t('kit.form.NOTSAVED', { what }), kind: 'error' })
        }
        void running?.finally(holdPage())
        settle()
        return running
      },
    }
  }
  const current = shallowRef(begin())
  const busy = computed(() => current.value.busy.value)
  /** `name` says what was sent, should it fail after all. */
  const leave = (name: unknown) => {
    const answer = current.value.leave(formWith(name))
    current.value = begin()
    return answer
  }
  /** Whoever was asked to keep the page open reads when that is over. */
  const tellOfAnswer = async (name: unknown) => {
    const what = formWith(name)
    const answer = leave(name)
    const notice = toast(t('kit.form.GOESON'))
    const isSaved = await answer
    removeToast(notice)
    if (isSaved) showSuccess(t('kit.form.SAVED', { what }))
    return !!isSaved
  }

  return {
    busy,
    error: computed(() => current.value.error.value),
    /** Gives nothing when it has failed or was left. */
    run: () => current.value.run(),
    /** Tells later whether it was saved. */
    leave: async (name: unknown) => !!(await leave(name)),
    /** The same, if it waits for a line; else it is not left. */
    leaveWaiting: (name: unknown) =>
      busy.value && connection.state.value !== 'online' ? tellOfAnswer(name) : undefined,
  }
}
