import { defineAsyncComponent } from 'vue'

export { myLogoutFunc, signOut } from './signOut'
export { registerFinish } from './onboarding/registerFinish'
export { logoImgId, PRESETS, priColor, secColor } from './onboarding/theme'
export const ThemeSelectorComponent = defineAsyncComponent(
  () => import('./onboarding/ThemeSelectorComponent.vue'),
)
