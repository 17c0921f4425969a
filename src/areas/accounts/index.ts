import { defineAsyncComponent } from 'vue'

export { default as AccountCard } from './AccountCard.vue'
export { default as AccountPage } from './AccountPage.vue'
export { packageName } from './newClientLink'
export { registerFinish } from './onboarding/registerFinish'
export { isWhite, PRESETS } from './onboarding/theme'
export const ThemeSelectorComponent = defineAsyncComponent(
  () => import('./onboarding/ThemeSelectorComponent.vue'),
)
/** Shows the email that the user signs in with, and a form to change it. */
export const EmailChange = defineAsyncComponent(() => import('./EmailChange.vue'))
/** A notice with a button that sends the link again, visible until the email of the account is confirmed. */
export const EmailToConfirm = defineAsyncComponent(() => import('./EmailToConfirm.vue'))
export const ThemeColors = defineAsyncComponent(() => import('./onboarding/ThemeColors.vue'))
export { showInvitationSent } from './showInvitationSent'
