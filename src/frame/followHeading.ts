import { onMounted, onUnmounted, type ShallowRef } from 'vue'
import { pageHeading } from '@/core/branding/pageHeading'
import { router } from '@/core/routing'

/**
 * In ms. If the heading got the focus at the moment when the pressed link disappears, some screen readers would not
 * read it.
 */
const PAUSE = 100

/** The path of the page whose heading was focused last. */
let lastPath: string | undefined

/**
 * Moves the focus to the heading of a new page, so that screen readers read the heading, and the keyboard continues
 * from there. Does nothing on the first page, which screen readers read anyway, or if the screen has focused another
 * element.
 */
const focusHeading = (heading: HTMLElement) => {
  const { path } = router.currentRoute.value
  if (path === lastPath) return
  const isFirst = lastPath === undefined
  lastPath = path
  if (isFirst) return
  // Also waits until a dialog of the previous page has closed. As long as the dialog is open, it has the focus.
  setTimeout(() => {
    const { activeElement } = document
    if (activeElement !== document.body && !activeElement?.matches('a[href]')) return
    heading.tabIndex = -1
    heading.focus({ preventScroll: true })
  }, PAUSE)
}

/** Keeps `pageHeading`, and with it the title of the window, equal to the heading of the page. */
export const followHeading = (page: Readonly<ShallowRef<HTMLElement | null>>) => {
  const read = () => {
    const headings = [...(page.value?.querySelectorAll('h1') ?? [])].filter(({ textContent }) =>
      textContent.trim(),
    )
    pageHeading.value = headings[0]?.textContent.trim() ?? ''
    const visibleHeading = headings.find(heading => heading.getClientRects().length)
    if (visibleHeading) focusHeading(visibleHeading)
  }
  const observer = new MutationObserver(read)
  onMounted(() => {
    read()
    observer.observe(page.value!, { childList: true, characterData: true, subtree: true })
  })
  onUnmounted(() => observer.disconnect())
}
