import { onMounted, onUnmounted, type ShallowRef } from 'vue'
import { pageHeading } from '@/core/branding/pageHeading'
import { router } from '@/core/routing'

let arrivedAt: string | undefined

/**
 * Whoever has come by a press hears the heading of the page that it led to, and goes on from there by keyboard. The first
 * page is told by the browser, and what a screen has given the focus keeps it.
 */
const tellArrival = (heading: HTMLElement) => {
  const { path } = router.currentRoute.value
  if (path === arrivedAt) return
  const isFirst = arrivedAt === undefined
  arrivedAt = path
  if (isFirst) return
  // The dialog that led here closes after its page is gone, and has nobody to give the focus back to.
  setTimeout(() => {
    const { activeElement } = document
    if (activeElement !== document.body && !activeElement?.matches('a[href]')) return
    heading.tabIndex = -1
    heading.focus({ preventScroll: true })
  })
}

/** The browser's title follows the heading of the page, whenever that comes or changes. */
export const followHeading = (page: Readonly<ShallowRef<HTMLElement | null>>) => {
  const read = () => {
    const headings = [...(page.value?.querySelectorAll('h1') ?? [])].filter(({ textContent }) =>
      textContent.trim(),
    )
    pageHeading.value = headings[0]?.textContent.trim() ?? ''
    const shown = headings.find(heading => heading.getClientRects().length)
    if (shown) tellArrival(shown)
  }
  const observer = new MutationObserver(read)
  onMounted(() => {
    read()
    observer.observe(page.value!, { childList: true, characterData: true, subtree: true })
  })
  onUnmounted(() => observer.disconnect())
}
