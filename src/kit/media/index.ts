export { openPhoto } from './openPhoto'
export { exerciseImage, exerciseVideo, type Pictured } from './pictures'
export { default as VideoPlayer } from './VideoPlayer.vue'
export { playerOf, stillOf, videoOf } from './videoSites'
