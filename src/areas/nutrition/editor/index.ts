export { offerClientPlanDraft, offerLibraryDraft } from './drafts'
export {
  openNewPlan,
  openPlanForClient,
  openPlanOfClient,
  openPlanOfLibrary,
  openPlanToApprove,
} from './openers'
