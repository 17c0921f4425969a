export { recordVoiceNote } from './recordVoiceNote'
export { default as VoiceNoteInput } from './VoiceNoteInput.vue'
export { default as VoicePlayer } from './VoicePlayer.vue'
