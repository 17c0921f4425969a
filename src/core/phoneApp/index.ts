export { letSleep, stayAwake } from './awake'
export { isApple } from './device'
export { openAddress, phoneApp } from './phoneApp'
export { storesOf } from './stores'
