export { default as KitDialog } from './KitDialog.vue'
export { closeDialogsOnLeaving } from './followRoutes'
export { overlays } from './overlays'
export { closeDialog, drawerIsOpen, isDialogOpen, openDialog, popupTarget, type OpenOptions } from './stack'
