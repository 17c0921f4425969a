export { offerClientPlanDraft, offerLibraryDraft } from './drafts'
export {
  openNewPlan,
  openPlanForClient,
  openPlanOfClient,
  openPlanOfLibrary,
  openPlanToValidate,
} from './openers'
