import type { Router } from 'vue-router'
import { closeDialogsOfRoute, mayLeaveDialogs } from './stack'

/** Leaving a page closes its dialogs; one that holds unsaved input may keep the page. */
export const closeDialogsOnLeaving = (router: Router) => {
  router.beforeEach((to, from) => to.path === from.path || mayLeaveDialogs())
  router.afterEach((to, from, failure) => {
    if (!failure && to.path !== from.path) closeDialogsOfRoute()
  })
}
