export { default as backSmallButton } from './backSmallButton.vue'
export { default as Avatar } from './Avatar.vue'
export { claimFrame } from './claims'
export { default as langDropdown } from './langDropdown.vue'
