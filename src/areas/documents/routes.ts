import { renderLayoutH, renderLayoutLibrary, renderLayoutProgram, type Screens } from '@/frame/render'

export const documentScreens = {
  libraryDocuments: renderLayoutLibrary(() => import('./libraryDocuments.vue')),
  libraryDocumentsView: renderLayoutLibrary(() => import('./libraryDocumentsView.vue')),
  libraryEx: renderLayoutLibrary(() => import('./libraryDocumentsView.vue')),
  clientDocuments: renderLayoutProgram(() => import('./clientDocuments.vue')),
  clientDocumentsGiveAccess: renderLayoutProgram(() => import('./clientDocumentsGiveAccess.vue')),
  viewDocuments: renderLayoutH(() => import('./viewDocuments.vue')),
} satisfies Screens
