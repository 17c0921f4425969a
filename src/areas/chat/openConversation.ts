/** Opens and closes conversations. On small screens, the browser's back button returns to the list. */
import { nextTick, onScopeDispose } from 'vue'
import { goBack, router } from '@/core/routing'
import { APP_MEDIAQUERY, isAtLeast } from '@/kit/widths'
import { clearSelectedChat, selectedChat } from '@/frame/selectedChat'

const coversList = () => !isAtLeast(APP_MEDIAQUERY.desktop)
const conversationInHistory = () => (history.state as { conversation?: string } | null)?.conversation

/**
 * Moves the focus into the conversation, for keyboard users. On small screens, the text field does not get the focus,
 * because that would open the on-screen keyboard.
 */
const focusConversation = async () => {
  await nextTick()
  const places = coversList() ? '#mesgsSection' : '#contentMssg, #mesgsSection'
  const found = [...document.querySelectorAll<HTMLElement>(places)]
  found.at(-1)?.focus({ preventScroll: true })
}

/**
 * Opens a conversation. On small screens, the conversation covers the list and gets its own entry in the browser's
 * history, so that "back" returns to the list.
 */
export const openConversation = (id: string) => {
  selectedChat.set(id)
  if (coversList()) void router.push({ path: location.pathname, force: true, state: { conversation: id } })
  void focusConversation()
}
/**
 * Returns to the list of conversations. Goes back in the browser's history if the conversation has its own entry there.
 */
export const closeConversation = () => (conversationInHistory() ? goBack() : clearSelectedChat())

/** Opens or closes the conversation when the user moves through the browser's history. */
export const syncWithHistory = () =>
  onScopeDispose(
    router.afterEach((to, from, failure) => {
      if (!failure && to.path === from.path) selectedChat.set(conversationInHistory())
    }),
  )
