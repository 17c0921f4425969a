export { sendAutomaticForms, sendForm } from './givenForms'
