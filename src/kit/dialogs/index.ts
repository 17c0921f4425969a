export { default as KitDialog } from './KitDialog.vue'
export { closeDialogsOnLeaving } from './followRoutes'
export { closeDialog, drawerIsOpen, isDialogOpen, openDialog, popupTarget } from './stack'
