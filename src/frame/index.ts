export { default as BackSmallButton } from './backSmallButton.vue'
export { default as Avatar } from './avatar.vue'
export { claimFrame } from './claims'
export { default as LangDropdown } from './langDropdown.vue'
