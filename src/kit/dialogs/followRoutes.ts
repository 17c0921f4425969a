import type { Router } from 'vue-router'
import { closeDialogsOfRoute, closeUppermost, mayLeaveDialogs } from './stack'

/** A list or a calendar that has popped up closes as by the Escape key. */
const closePopup = () =>
  !window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', cancelable: true }))

/** A phone's "back" closes what lies over the page, and leaves the page only when nothing does. */
const closeByBack = ({ options: { history } }: Router) => {
  const { listen } = history
  history.listen = follow =>
    listen((to, from, step) => {
      const isTaken = step.direction === 'back' && (closePopup() || closeUppermost())
      if (isTaken) history.go(-step.delta, false)
      else follow(to, from, step)
    })
}

/** Leaving a page closes its dialogs; one that holds unsaved input may keep the page. */
export const closeDialogsOnLeaving = (router: Router) => {
  closeByBack(router)
  router.beforeEach((to, from) => to.path === from.path || mayLeaveDialogs())
  router.afterEach((to, from, failure) => {
    if (!failure && to.path !== from.path) closeDialogsOfRoute()
  })
}
