/**
 * The start of the application. Loads the stored values, starts everything that runs for as long as the page is open,
 * and then shows the first screen.
 */
import { createApp } from 'vue'
import '@/kit/styles/index.scss'
import '@/frame/frame.scss'
import { myLogoutFunc } from '@/frame/signOut'
import { personalStyle } from '@/core/branding/personalStyle'
import { followTenant } from '@/core/branding/tenant'
import { closeDialogsOnLeaving, endDialogs, restoreFocusAfterClicks } from '@/kit/dialogs'
import { ignoreDoubleClicksOnOtherButtons } from '@/kit/doubleClicks'
import { askAboutNews, clearAnnouncement, showLoadErrors } from '@/kit/messages'
import { warnIfNotStored, showRefusedItems } from '@/kit/waiting'
import { followVisibleArea } from '@/kit/visibleArea'
import { applyPageClasses } from '@/frame/claims'
import { followServicesToBegin } from '@/frame/servicesToBegin'
import { fetchFirstScreen, guardRoutes } from '@/frame/guards'
import { router, showOnRoutes } from '@/core/routing'
import { accounts, connect } from '@/core/connection'
import { followOutbox } from '@/core/outbox/waiting'
import { loadSession } from '@/core/session'
import { start } from '@/core/startup/startHandlers'
import { followToday } from '@/core/helpers/useNow'
import { followMe } from '@/core/whoAmI'
import App from './App.vue'
import { notFound, screens } from '@/screens'

const open = async () => {
  // Connecting comes first, because it takes the longest.
  connect()
  // Must be done before any code reads a stored value.
  await loadSession()
  showOnRoutes(screens, notFound)
  fetchFirstScreen()

  const app = createApp(App)
  showLoadErrors(app)
  askAboutNews()
  app.runWithContext(() => {
    followToday()
    followMe()
    followServicesToBegin()
    followOutbox()
    showRefusedItems()
    warnIfNotStored()
    followTenant()
    personalStyle()
  })
  applyPageClasses()
  followVisibleArea()
  ignoreDoubleClicksOnOtherButtons()
  restoreFocusAfterClicks()
  closeDialogsOnLeaving(router)
  accounts.onSignOut(endDialogs)
  accounts.onSignOut(clearAnnouncement)
  accounts.onSignOut(myLogoutFunc)

  guardRoutes()
  app.use(router)
  await start()
  app.mount('#app')
}

void open()
