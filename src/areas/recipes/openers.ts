import { shallowRef } from 'vue'
import type { OpenedItem } from '@/areas/library'
import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewRecipeModal: true
  }
}

export const openedRecipe = shallowRef<OpenedItem>({})

/** What was saved while the list is open, the latest first: it stands on top until something else is looked for. */
export const latestRecipes = shallowRef<readonly string[]>([])
export const keepInView = (id: string) =>
  (latestRecipes.value = [id, ...latestRecipes.value.filter(other => other !== id)])

const open = (what: OpenedItem) => {
  openedRecipe.value = what
  openDialog('viewRecipeModal', { staticBackdrop: true, escape: false })
}
export const openNewRecipe = () => open({})
export const openRecipe = (id: string) => open({ id })
export const openRecipeToValidate = (id: string) => open({ id, validates: true })
