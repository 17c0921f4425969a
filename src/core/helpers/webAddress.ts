export { webAddress } from '@/both/webAddress'
