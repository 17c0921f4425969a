export { giveDocument, takeDocument } from './access'
