import { defineAsyncComponent } from 'vue'

export { default as AccountCard } from './AccountCard.vue'
export { default as AccountPage } from './AccountPage.vue'
export { packageName } from './newClientLink'
export { registerFinish } from './onboarding/registerFinish'
export { isWhite, logoImgId, PRESETS, priColor, secColor } from './onboarding/theme'
export const ThemeSelectorComponent = defineAsyncComponent(
  () => import('./onboarding/ThemeSelectorComponent.vue'),
)
/** The address for signing in, and the way to another one. */
export const EmailChange = defineAsyncComponent(() => import('./EmailChange.vue'))
/** For homes, while the address of the account was not confirmed. */
export const EmailToConfirm = defineAsyncComponent(() => import('./EmailToConfirm.vue'))
export const ThemeColors = defineAsyncComponent(() => import('./onboarding/ThemeColors.vue'))
export { offerLink } from './offerLink'
