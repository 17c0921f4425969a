/** The ids of all dialogs. Each area adds its ids with `declare module`, beside the functions that open its dialogs. */
export interface Dialogs {
  [message: `message${number}`]: true
}
export type DialogId = keyof Dialogs

export { default as KitDialog } from './KitDialog.vue'
export { endDialogs, openStandaloneDialog } from './standaloneDialogs'
export { closeByKey } from './closeByKey'
export { closeDialogsOnLeaving } from './followRoutes'
export { restoreFocusAfterClicks } from './restoreFocus'
export {
  anyDialogIsOpen,
  closeDialog,
  drawerIsOpen,
  isDialogOpen,
  onAwaitedDialog,
  openDialog,
  popupTarget,
} from './stack'
