import { computed, shallowRef } from 'vue'
import { pageHeading } from '@/core/branding/pageHeading'
import { connection } from '@/core/connection'
import { user } from '@/core/whoAmI'
import { t } from '@/i18n'
import { useAction } from '../actions/useAction'
import { titleOfUppermost } from '../dialogs/stack'
import { reasonOf } from '../messages/refusal'
import { removeToast, showSuccess, toast } from '../messages/toasts'
import { warnBeforeUnload } from './warnBeforeUnload'

/** Names a form in messages that appear after the user has left it. */
const formWith = (name: unknown) => {
  const title = titleOfUppermost() ?? pageHeading.value
  return title.endsWith(`: ${String(name)}`) ? title : [title, name].filter(Boolean).join(': ')
}

/**
 * Sends a form, with one request at a time. The user may leave while a request is waiting for a connection. The form
 * can then be used again at once, and the late response does not change it.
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
    /** If another user has signed in since, the result is not shown. */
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
        void running?.finally(warnBeforeUnload())
        settle()
        return running
      },
    }
  }
  const current = shallowRef(begin())
  const busy = computed(() => current.value.busy.value)
  /** `name` appears in the message that is shown if the request fails later. */
  const leave = (name: unknown) => {
    const answer = current.value.leave(formWith(name))
    current.value = begin()
    return answer
  }
  /** Asks the user to keep the page open, and says when the form was saved. */
  const notifyWhenSaved = async (name: unknown) => {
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
    /** Returns undefined if the request failed or the user has left. */
    run: () => current.value.run(),
    /** Resolves to whether the form was saved. */
    leave: async (name: unknown) => !!(await leave(name)),
    /** Does the same while offline. Returns undefined if no request is waiting for a connection. */
    leaveWaiting: (name: unknown) =>
      busy.value && connection.state.value !== 'online' ? notifyWhenSaved(name) : undefined,
  }
}
