import { computed, shallowRef } from 'vue'
import { pageHeading } from '@/core/branding/pageHeading'
import { connection } from '@/core/connection'
import { user } from '@/core/whoAmI'
import { t } from '@/i18n'
import { useAction } from '../actions/useAction'
import { titleOfUppermost } from '../dialogs/stack'
import { reasonOf } from '../messages/showError'
import { removeToast, showSuccess, toast } from '../messages/toasts'
import { warnBeforeUnload } from './warnBeforeUnload'

/** Returns the name of a form for messages that appear after the user has left it, such as "Edit client: Ana". */
const describeForm = (name: unknown) => {
  const title = titleOfUppermost() ?? pageHeading.value
  return title.endsWith(`: ${String(name)}`) ? title : [title, name].filter(Boolean).join(': ')
}

/**
 * Sends a form, with one request at a time. The user may leave the form while a request is waiting for a connection.
 * The form can then be used again immediately, and the late response does not change its new values.
 */
export const useSending = <Result>(
  send: (isLeft: () => boolean) => Promise<Result>,
  failed: (error: unknown) => void,
) => {
  const createRequest = () => {
    let reportFailure: typeof failed | undefined
    let settle: () => void
    const left = new Promise<undefined>(resolve => (settle = () => resolve(undefined)))
    let userId: string | undefined
    /** Whether another user has signed in since the request was sent. The result is then not shown. */
    const hasUserChanged = () => !!userId && !!user.value && user.value._id !== userId
    let running: Promise<{ result: Result } | undefined> | undefined
    let sent: { result: Result } | undefined
    const { busy, error, run } = useAction(
      async () => void (sent = { result: await send(() => !!reportFailure) }),
      reason => void (hasUserChanged() || (reportFailure ?? failed)(reason)),
    )
    return {
      busy,
      error,
      run() {
        userId = user.value?._id
        running = run().then(isDone => (isDone && !hasUserChanged() ? sent : undefined))
        return Promise.race([running, left])
      },
      leave(what: string) {
        reportFailure = reason => {
          toast(reasonOf(reason), { title: t('kit.form.NOTSAVED', { what }), kind: 'error' })
        }
        void running?.finally(warnBeforeUnload())
        settle()
        return running
      },
    }
  }
  const current = shallowRef(createRequest())
  const busy = computed(() => current.value.busy.value)
  /**
   * Lets the user leave the form while the request continues. If the request fails later, the error message contains
   * `name`.
   */
  const leave = (name: unknown) => {
    const answer = current.value.leave(describeForm(name))
    current.value = createRequest()
    return answer
  }
  /**
   * Shows a toast that asks the user to keep the page open until the form is saved. Then shows that the form was saved.
   */
  const notifyWhenSaved = async (name: unknown) => {
    const what = describeForm(name)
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
    /** Sends the form. Resolves with undefined if the request failed or the user has left the form. */
    run: () => current.value.run(),
    /** Lets the user leave the form while it is being sent. Resolves with whether the form was saved. */
    leave: async (name: unknown) => !!(await leave(name)),
    /** Like `leave`, but only while offline. Returns undefined if no request is waiting for a connection. */
    leaveWaiting: (name: unknown) =>
      busy.value && connection.state.value !== 'online' ? notifyWhenSaved(name) : undefined,
  }
}
