export { isApple } from './device'
export { openAddress, phoneApp } from './phoneApp'
