export { sendAutomaticForms, sendForm, teamForm } from './givenForms'
