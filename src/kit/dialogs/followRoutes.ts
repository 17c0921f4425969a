import type { Router } from 'vue-router'
import { mayLeaveForms } from '../forms/leaveQuestions'
import { closeDialogsOfRoute, closeUppermost, mayLeaveDialogs } from './stack'

/** Closes an open pop-up, such as a list of options, by an Escape key event. Returns whether a pop-up was open. */
const closePopup = () =>
  !document.documentElement.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }),
  )

/**
 * Lets the "back" button of a phone close the uppermost pop-up or dialog, and leave the page only if none is open. Does
 * not change what `router.back()` does.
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
      const isUserStep = !isOwnStep
      isOwnStep = false
      const isHandled = isUserStep && step.direction === 'back' && (closePopup() || closeUppermost())
      if (isHandled) history.go(-step.delta, false)
      else follow(to, from, step)
    })
}

/**
 * Closes the dialogs of a page when the user leaves the page. If there is unsaved input, the user is asked first, and
 * can stay.
 */
export const closeDialogsOnLeaving = (router: Router) => {
  closeByBack(router)
  const mayLeave = async () => (await mayLeaveDialogs()) && mayLeaveForms()
  router.beforeEach((to, from) => to.path === from.path || mayLeave())
  router.afterEach((to, from, failure) => {
    if (!failure && to.path !== from.path) closeDialogsOfRoute()
  })
}
