import type { Router } from 'vue-router'
import { mayLeaveForms } from '../forms/leaving'
import { closeDialogsOfRoute, closeUppermost, mayLeaveDialogs } from './stack'

/** A list or a calendar that has popped up closes as by the Escape key. */
const closePopup = () =>
  !document.documentElement.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }),
  )

/**
 * A phone's "back" closes what lies over the page, and leaves the page only when nothing does. A screen that goes
 * back by itself is left, whatever message is shown.
 */
const closeByBack = ({ options: { history } }: Router) => {
  const { listen } = history
  const go = history.go.bind(history)
  let isOwnStep = false
  history.go = (delta, isHeard = true) => {
    isOwnStep = isHeard
    go(delta, isHeard)
  }
  history.listen = follow =>
    listen((to, from, step) => {
      const isUsers = !isOwnStep
      isOwnStep = false
      const isTaken = isUsers && step.direction === 'back' && (closePopup() || closeUppermost())
      if (isTaken) history.go(-step.delta, false)
      else follow(to, from, step)
    })
}

/** Leaving a page closes its dialogs; unsaved input, in them or on the page itself, may keep it. */
export const closeDialogsOnLeaving = (router: Router) => {
  closeByBack(router)
  const mayLeave = async () => (await mayLeaveDialogs()) && mayLeaveForms()
  router.beforeEach((to, from) => to.path === from.path || mayLeave())
  router.afterEach((to, from, failure) => {
    if (!failure && to.path !== from.path) closeDialogsOfRoute()
  })
}
