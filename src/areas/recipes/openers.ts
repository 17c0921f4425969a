import { shallowRef } from 'vue'
import { latestItems, type OpenedItem } from '@/areas/library'
import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewRecipeModal: true
  }
}

export const openedRecipe = shallowRef<OpenedItem>({})

export const latestRecipes = latestItems()

const open = (item: OpenedItem) => {
  openedRecipe.value = item
  openDialog('viewRecipeModal', { staticBackdrop: true })
}
export const openNewRecipe = () => open({})
export const openRecipe = (id: string) => open({ id })
export const openRecipeToApprove = (id: string) => open({ id, isForApproval: true })
