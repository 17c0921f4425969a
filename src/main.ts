import { createApp } from 'vue'
import '@/core/kit/styles/index.scss'
import '@/core/layouts/frame.scss'
import { myLogoutFunc } from '@/accounts'
import { personalStyle } from '@/core/branding/personalStyle'
import { followTenant } from '@/core/branding/tenant'
import { momentLang } from '@/core/helpers/dateTime'
import { closeDialogsOnLeaving } from '@/core/kit/dialogs'
import { applyPageClasses } from '@/core/layouts/claims'
import { installPageState } from '@/core/layouts/pageState'
import { router } from '@/core/routing'
import { accounts, connect } from '@/core/server'
import { loadSession } from '@/core/session'
import { prepare, start } from '@/core/startup/startHandlers'
import { followMe } from '@/core/whoAmI'
import { userLang } from '@/i18n/userLang'
import App from './App.vue'

// What was kept on this device is read first: everything below may ask for it.
await loadSession()
// Date names start in the language of the last run, which `prepare` then forgets.
const lastLanguage = userLang.value
momentLang(lastLanguage)
prepare()
connect()

const app = createApp(App)
app.runWithContext(() => {
  followMe()
  followTenant()
  personalStyle()
})
applyPageClasses()
installPageState()
closeDialogsOnLeaving(router)
accounts.onSignOut(myLogoutFunc)

await start(lastLanguage)
app.use(router).mount('#app')
