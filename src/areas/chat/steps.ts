import { nextTick, onScopeDispose } from 'vue'
import { router } from '@/core/routing'
import { APP_MEDIAQUERY, isAtLeast } from '@/kit/widths'
import { chooseNoChat, selectedChat } from '@/frame/selectedChat'

const coversList = () => !isAtLeast(APP_MEDIAQUERY.desktop)
const openedHere = () => (history.state as { conversation?: string } | null)?.conversation

/** Whoever goes on by keyboard writes, or reads first where a field would bring up the keyboard of a phone. */
const goInside = async () => {
  await nextTick()
  const places = coversList() ? '#mesgsSection' : '#contentMssg, #mesgsSection'
  const found = [...document.querySelectorAll<HTMLElement>(places)]
  found.at(-1)?.focus({ preventScroll: true })
}

/** Where a conversation covers the list, it is a step of its own: the browser's "back" leads to the list again. */
export const openConversation = (id: string) => {
  selectedChat.set(id)
  if (coversList()) void router.push({ path: location.pathname, force: true, state: { conversation: id } })
  void goInside()
}
export const closeConversation = () => (openedHere() ? router.back() : chooseNoChat())

export const followSteps = () =>
  onScopeDispose(
    router.afterEach((to, from, failure) => {
      if (!failure && to.path === from.path) selectedChat.set(openedHere())
    }),
  )
