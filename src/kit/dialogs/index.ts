/** The ids of all dialogs: each area declares its own, beside what opens them. */
export interface Dialogs {
  [message: `message${number}`]: true
}
export type DialogId = keyof Dialogs

export { default as KitDialog } from './KitDialog.vue'
export { endDialogs, openBeside } from './beside'
export { closeByKey } from './closeByKey'
export { closeDialogsOnLeaving } from './followRoutes'
export { keepPlaceOfPresses } from './heir'
export {
  anyDialogIsOpen,
  closeDialog,
  drawerIsOpen,
  isDialogOpen,
  onAwaitedDialog,
  openDialog,
  popupTarget,
} from './stack'
