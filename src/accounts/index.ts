import { defineAsyncComponent } from 'vue'

export { myLogoutFunc, signOut } from './signOut'
export { registerFinish } from './onboarding/registerFinish'
export {
  CUSTOM,
  logoImgId,
  presetOf,
  PRESETS,
  priColor,
  profilePhotoImgId,
  secColor,
} from './onboarding/theme'
export const ThemeSelectorComponent = defineAsyncComponent(
  () => import('./onboarding/themeSelectorComponent.vue'),
)
