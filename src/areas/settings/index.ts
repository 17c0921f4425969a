export { landingAddress } from './platforms/landingAddress'
export { useSettingsForm } from './useSettingsForm'
