export { sendAutomaticForms, sendForm, teamForm, waitsForAnswers } from './givenForms'
